import type { SaveImageRequest, StageBufferRequest, ThumbnailRequest } from '#contract/files'
import { saveImage } from '../files/save-as'
import { getThumbnails, stageBuffer, stageFiles } from '../files/staged-files'
import { Refusal, routeGroup } from './route-group'

/** These routes are private, because a caller can read any of the user's files through them, or give them to agents. */
export const handleFileRoutes = routeGroup({
  'POST /api/files/stage-paths': {
    private: async ({ readBody }) => stageFiles((await readBody()).filePaths as string[]),
  },
  'POST /api/files/stage-buffer': {
    private: async ({ readBody }) => stageBuffer((await readBody()) as unknown as StageBufferRequest),
  },
  'POST /api/files/thumbnails': {
    private: async ({ readBody }) => getThumbnails((await readBody()).paths as ThumbnailRequest[]),
  },
  'POST /api/files/save-image': {
    private: async ({ readBody }) => {
      const result = await saveImage((await readBody()) as unknown as SaveImageRequest)
      if (result.error) throw new Refusal(result.error === 'No image data provided' ? 400 : 500, result.error)
      return result
    },
  },
})
