import { handle } from '../core/request-channel'
import { getAllSkillConfigs, getSkillConfig, updateSkillConfig } from '../skills/skill-config'

export function registerSkillConfigHandlers(): void {
  handle('skill:updateConfig', ({ skillKey, ...update }) => updateSkillConfig(skillKey, update))
  handle('skill:getConfig', getSkillConfig)
  handle('skill:getAllConfigs', getAllSkillConfigs)
}
