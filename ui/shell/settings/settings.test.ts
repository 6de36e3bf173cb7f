import { expect, test } from 'vitest'
import { updateStatusText } from '../../../app/bridge/channels/update-status'

test('an update in words', () => {
  const text = (state: Parameters<typeof updateStatusText>[0]['state'], enabled = true) =>
    updateStatusText({ enabled, state })
  expect(text({ status: 'downloading', version: '1.2.0', percent: 42 })).toBe(
    'Downloading 1.2.0 42%…',
  )
  expect(text({ status: 'downloading', version: '', percent: 0 })).toBe('Downloading 0%…')
  expect(text({ status: 'ready', version: '1.2.0' }, false)).toContain('Updates are off')
})
