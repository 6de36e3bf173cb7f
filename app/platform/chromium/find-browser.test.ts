/*
 * Checks how the browser that opens links is read from macOS's list of handlers.
 */
import { expect, test } from 'vitest'
import { linkOpener } from './find-browser'

/**
 * The mail block comes first and both hold nested braces, so taking the first block or inner role
 * would fail.
 */
const HANDLERS = `(
        {
        LSHandlerPreferredVersions =         {
            LSHandlerRoleAll = "-";
        };
        LSHandlerRoleAll = "com.apple.mail";
        LSHandlerURLScheme = mailto;
    },
        {
        LSHandlerPreferredVersions =         {
            LSHandlerRoleAll = "-";
        };
        LSHandlerRoleAll = "com.google.Chrome";
        LSHandlerURLScheme = https;
    }
)`

test('macOS tells which browser opens links', () => {
  expect(linkOpener(HANDLERS)).toBe('com.google.chrome')
  expect(linkOpener('')).toBeNull()
})
