/** Shows the user a short message, which `AppToaster` draws. */
// oxlint-disable-next-line no-restricted-imports -- the one place that takes it from the library
export { toast, type ExternalToast } from 'sonner'
