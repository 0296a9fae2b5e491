import { stripVTControlCharacters } from 'node:util'
import type { ClawHubSkillResult } from '#contract/skills'

/*
 * The registry's tool prints for people, one skill on a line. "(?=\S)" keeps a long row of blanks from being divided
 * in every possible way.
 */
const FOUND = /^([\w.-]+)\s+(?=\S)(?:v?(\d+\.\S+)\s+(?=\S))?(.+)$/
const NEWEST = /^([\w.-]+)\s+(?=\S)v?(\d+\.\S+)\s+(?=\S)(?:.+? ago|just now|yesterday)\s+(?=\S)(.+)$/i
const INSTALLED = /^([\w.-]+)\s+(?=\S)v?(\d+\.\S+)/
/** A number behind the description that tells how well the skill fits the search. */
const SCORE = /\(\d+\.\d+\)$/

export function parseFoundSkills(output: string): ClawHubSkillResult[] {
  if (output.includes('No skills found')) return []
  return rowsOf(output, FOUND).map(([slug = '', version = 'latest', description = '']) => ({
    slug,
    name: slug,
    version,
    description: description.replace(SCORE, '').trim(),
  }))
}

export function parseNewestSkills(output: string): ClawHubSkillResult[] {
  return rowsOf(output, NEWEST).map(([slug = '', version = '', description = '']) => ({
    slug,
    name: slug,
    version,
    description,
  }))
}

export function parseInstalledSkills(output: string): { slug: string; version: string }[] {
  if (output.includes('No installed skills')) return []
  return rowsOf(output, INSTALLED).map(([slug = '', version = '']) => ({ slug, version }))
}

/** The parts of each line that has this form. */
function rowsOf(output: string, form: RegExp): (string | undefined)[][] {
  return output.split('\n').flatMap(line => {
    const match = form.exec(stripVTControlCharacters(line).trim())
    return match ? [match.slice(1)] : []
  })
}
