import { useMemo, useState } from 'react'

const MIN_CHARS = 4

const empty = {
  /** The picture's source as the cloud sent it; empty while there is none. */
  captchaText: '',
  /** Belongs to that picture. */
  imageTicket: '',
  captchaInput: '',
  /** A too short input was refused. */
  captchaError: false,
}

/** The picture check before a code is sent by mail. */
export function useCaptcha() {
  const [state, setState] = useState(empty)
  const actions = useMemo(() => {
    const change = (part: Partial<typeof empty>) => setState(previous => ({ ...previous, ...part }))
    return {
      setCaptchaText: (captchaText: string) => change({ captchaText }),
      setImageTicket: (imageTicket: string) => change({ imageTicket }),
      setCaptchaInput: (captchaInput: string) => change({ captchaInput }),
      setCaptchaError: (captchaError: boolean) => change({ captchaError }),
      /** A new picture: what was typed for the old one goes. */
      setCaptchaData: (captchaText: string, imageTicket: string) =>
        setState({ ...empty, captchaText, imageTicket }),
      reset: () => setState(empty),
    }
  }, [])
  const validate = () => {
    const complete = state.captchaInput.length >= MIN_CHARS
    if (!complete) actions.setCaptchaError(true)
    return complete
  }
  return { ...state, ...actions, validate }
}
