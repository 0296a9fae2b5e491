import { findObject } from '../core/json-object'
import { editConfigForLaunch } from '../runtime-files/openclaw-config'
import { repairMirror } from './channel-accounts'

/** Called before the gateway starts. */
export async function repairChannels(): Promise<void> {
  await editConfigForLaunch(config => {
    for (const channelType of Object.keys(findObject(config, 'channels') ?? {}))
      repairMirror(config, channelType)
  })
}
