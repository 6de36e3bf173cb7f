import { expect, test } from 'vitest'
import { updateStatusText } from '../../../app/bridge/channels/update-status'
import { checkedText } from './checked-text'

test('an update in words', () => {
  const text = (state: Parameters<typeof updateStatusText>[0]['state'], enabled = true) =>
    updateStatusText({ enabled, state })
  expect(text({ status: 'downloading', version: '1.2.0', percent: 42 })).toBe(
    'Downloading 1.2.0 42%…',
  )
  expect(text({ status: 'downloading', version: '', percent: 0 })).toBe('Downloading 0%…')
  expect(text({ status: 'ready', version: '1.2.0' }, false)).toContain('Updates are off')
})

test('a check today and an earlier one', () => {
  const now = new Date(2026, 2, 14, 12)
  expect(checkedText(new Date(2026, 2, 14, 9, 5).toISOString(), now)).toMatch(/^today at 0?9[:.]05/)
  expect(checkedText(new Date(2026, 2, 13, 9, 5).toISOString(), now)).toMatch(/13.* at 0?9[:.]05/)
})
