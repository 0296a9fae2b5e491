/** A short message to the user, which `AppToaster` draws. */
export { toast, type ExternalToast } from 'sonner'
