import { expect, test } from 'vitest'
import '../../base/cloud/fake-page'
import { readRuntimeSkills } from './skill-list'
import { isFound } from './visible-skills'

test.each([
  ['邮件助手 Mail', 'ｍａｉｌ', true],
  ['İstanbul rehberi', 'istanbul', true],
  ['Straße', 'STRASSE', true],
  ['Ngân sách'.normalize('NFD'), 'ngân sách', true],
  ['ガイド', 'ｶﾞｲﾄﾞ', true],
  ['がいど', 'か', false],
  ['각본', '가', false],
])('the skill "%s" is found by "%s": %s', (name, search, found) => {
  const [skill] = readRuntimeSkills([{ skillKey: '-', name }], {})
  expect(skill && isFound(skill, search)).toBe(found)
})
