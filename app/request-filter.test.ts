/*
 * Sets addresses against the verdict of rendererRequestAllowed: local schemes pass without a
 * server, while others need the development server's exact host and port as well as a web scheme.
 */
import { expect, test } from 'vitest'
import { rendererRequestAllowed } from './request-filter'

const DEV = 'http://127.0.0.1:5173/'

test.each([
  ['data:text/html,hello', null, true],
  ['quillmoor-media://recording/S01', null, true],
  ['https://example.com/', null, false],
  ['no address', null, false],
  ['ws://127.0.0.1:5173/socket', DEV, true],
  ['http://127.0.0.1:5174/', DEV, false],
  ['ftp://127.0.0.1:5173/', DEV, false],
])('%s with the server %s: %s', (url, server, allowed) => {
  expect(rendererRequestAllowed(url, server)).toBe(allowed)
})
