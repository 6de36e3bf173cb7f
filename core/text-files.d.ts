/** These files are imported as their text. */
declare module '*.md' {
  const text: string
  export default text
}

declare module '*.R' {
  const text: string
  export default text
}
