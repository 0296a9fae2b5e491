import { findObject } from '../core/json-object'
import { editConfigForLaunch } from '../runtime-files/openclaw-config'
import { listPhones, repairMirror } from './channel-accounts'
import { removeFormerFields } from './former-fields'

/** Called before the gateway starts: the runtime refuses a configuration in which a channel has a field too many. */
export async function repairChannels(): Promise<void> {
  await editConfigForLaunch(async config => {
    await listPhones(config)
    for (const channelType of Object.keys(findObject(config, 'channels') ?? {})) {
      repairMirror(config, channelType)
      await removeFormerFields(config, channelType)
    }
  })
}
