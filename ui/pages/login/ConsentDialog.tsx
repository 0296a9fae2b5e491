/*
 * Asks for consent to the agreement and the privacy policy, with agreeing and quitting as the two
 * answers. It keeps no state: agreeing calls onAgree, and the dialog goes when LoginDialog no
 * longer finds the consent 'asked'. Quitting and opening a policy are both requests to the host.
 */
import { useRef } from 'react'
import { useTranslation } from 'react-i18next'
import { apiRequest } from '../../base/host/api-request'
import { DialogButton, DialogFooter, ModalDialog } from '../../base/dialogs/ModalDialog'

/** Only its two buttons close it: without consent the application can't be used. */
export function ConsentDialog({
  addresses,
  onAgree,
}: {
  /**
   * Either may be an empty string; its link is then shown but does nothing.
   */
  addresses: { privacy: string; agreement: string }
  onAgree: () => void
}) {
  const { t } = useTranslation('login', { keyPrefix: 'privacy' })
  const text = useRef<HTMLSpanElement>(null)
  return (
    <ModalDialog
      open
      kind="plain"
      initialFocus={text}
      title={t('modalTitle')}
      description={
        // The text gets the focus, so that an Enter meant for the screen below neither agrees nor quits.
        <span ref={text} tabIndex={-1} className="outline-none">
          {t('modalContent')}
          <PolicyLink address={addresses.agreement}>{t('modalUserAgreement')}</PolicyLink>
          {t('modalAnd')}
          <PolicyLink address={addresses.privacy}>{t('modalPrivacyPolicy')}</PolicyLink>
          {t('modalSuffix')}
        </span>
      }
      footer={
        <DialogFooter>
          <DialogButton variant="secondary" onClick={() => void apiRequest('app:quit')}>
            {t('disagree')}
          </DialogButton>
          <DialogButton onClick={onAgree}>{t('agree')}</DialogButton>
        </DialogFooter>
      }
    />
  )
}

/**
 * A button in the look of a link: the host is asked to open the address outside, so the login page
 * is not navigated away and the dialog stays open.
 */
function PolicyLink({ address, children }: { address: string; children: string }) {
  const open = () => {
    if (address) void apiRequest('shell:openExternal', address)
  }
  return (
    <button type="button" className="link" onClick={open}>
      {children}
    </button>
  )
}
