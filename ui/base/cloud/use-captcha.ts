import { useCallback, useEffect, useMemo, useState } from 'react'
import { halfWidth } from '../components/tidy-words'
import { authApi, type CaptchaEntrance } from './auth-api'
import { tellFailure } from './tell-failure'

const CHARS = 4
/** Captchas have no Chinese characters: typed ones come from an input method that is still switched on. */
const CHINESE = /[\u4e00-\u9fa5]/g

/** What a captcha's field keeps of what was typed. */
export const tidyCaptcha = (typed: string): string => halfWidth(typed).replace(CHINESE, '').slice(0, CHARS)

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
      setCaptchaInput: (captchaInput: string) => change({ captchaInput, captchaError: false }),
      setCaptchaError: (captchaError: boolean) => change({ captchaError }),
      /** Shows a new picture, and clears what was typed for the old one. */
      setCaptchaData: (captchaText: string, imageTicket: string) =>
        setState({ ...empty, captchaText, imageTicket }),
      reset: () => setState(empty),
    }
  }, [])
  const validate = () => {
    const complete = state.captchaInput.length >= CHARS
    if (!complete) actions.setCaptchaError(true)
    return complete
  }
  return { ...state, ...actions, validate }
}

/** Loads a picture when the dialog opens, and returns a function that loads another one. */
export function useCaptchaPicture(
  entrance: CaptchaEntrance,
  setCaptchaData: (captchaText: string, imageTicket: string) => void,
): () => Promise<void> {
  const load = useCallback(async () => {
    try {
      const { imageData, imageTicket } = await authApi.generateCaptcha(entrance)
      setCaptchaData(imageData, imageTicket)
    } catch (error) {
      tellFailure(error)
    }
  }, [entrance, setCaptchaData])
  useEffect(() => void load(), [load])
  return load
}
