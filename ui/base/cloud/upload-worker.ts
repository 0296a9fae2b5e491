import { errorText } from '#contract/error-text'
import { sendUpload, type Upload } from './upload-content'

addEventListener('message', ({ data }: MessageEvent<Upload>) => {
  sendUpload(data).then(
    answer => postMessage({ answer }),
    (error: unknown) => postMessage({ error: errorText(error) }),
  )
})
