/** Schemes that never leave this machine, those of the developer tools included. */
const LOCAL_SCHEMES = new Set([
  'file:',
  'data:',
  'blob:',
  'devtools:',
  'chrome-extension:',
  'quillmoor-media:',
])
const SERVER_SCHEMES = new Set(['http:', 'https:', 'ws:', 'wss:'])

/** Whether the page may load an address that isn't its own; `devServer` serves it while developing. */
export function rendererRequestAllowed(url: string, devServer?: string | null): boolean {
  if (!URL.canParse(url)) return false
  const { protocol, host } = new URL(url)
  if (LOCAL_SCHEMES.has(protocol)) return true
  return (
    Boolean(devServer) && host === new URL(devServer as string).host && SERVER_SCHEMES.has(protocol)
  )
}
