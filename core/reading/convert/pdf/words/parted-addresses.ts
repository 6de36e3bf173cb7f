/** An address may end anywhere: what follows looks like more of it. */
const ADDRESS = /(?:https?:\/\/|www\.)(?:\S*[^\s‐\u00ad-])?$/
const WITHIN_ADDRESS = /(?:www\.|(?:https?:\/\/|www\.)\S*[=&?_])$/
const MORE_OF_IT = /^[\w%.~-]*(?:[/_=]|\.(?:pdf|html?|com|org|net)\b)/
/** Behind a path and its slash, a number is the name of a page; behind the site's own, a year may begin a sentence. */
const IN_PATH = /:\/\/\S+\/\S+\/$/
const PAGE = /^[\w%.~-]*\d/

/** An address that was longer than its line, which had no other place to part it. */
const NUMBERED_ADDRESS = /^(?:https?:\/\/|www\.)\S*\d$/

/** Whether a line goes on with the address that the one above it ends in. */
export const goesOnWithAddress = (above: string, line: string): boolean =>
  /www\.|https?:/.test(above) &&
  ((ADDRESS.test(above) && MORE_OF_IT.test(line)) ||
    (above.endsWith('/') && IN_PATH.test(above) && PAGE.test(line)) ||
    (/https?:$/.test(above) && line.startsWith('//')) ||
    (/[.=&?_]$/.test(above) && WITHIN_ADDRESS.test(above) && /^[\w/]/.test(line)) ||
    (NUMBERED_ADDRESS.test(above) && /^\d+(?:[ ”"»]|$)/.test(line)))
