import { beginsAsName, beginsWithName } from './first-names'

/** `https://www.shop.example/pricing`, `shop.example/pricing`, `/pricing` */
const LINK = /^(?:https?:\/\/([^/?#\s@]+)|((?:[\w-]+\.)+[a-z]{2,})(?=\/)|(?=\/))([^\s@]*)$/i

/** Where people have pages of their own, each by the last part of its name but the ending. */
const NETWORKS: ReadonlySet<string> = new Set(
  `
  academia artstation bandcamp behance blogspot bsky calendly codepen deviantart devpost discord
  dribbble dropbox etsy facebook fb figma fiverr flickr github gitlab goodreads google gravatar
  huggingface instagram kaggle kickstarter kofi lastfm letterboxd linkedin linktr lnkd mastodon
  medium meetup messenger myspace notion orcid patreon paypal pinterest producthunt quora reddit
  researchgate slideshare snapchat soundcloud spotify stackexchange stackoverflow strava substack
  telegram threads tiktok tripadvisor tumblr twitch twitter unsplash upwork venmo vimeo vk
  wattpad weibo wellfound whatsapp wixsite wordpress x xing yelp youtube youtu zhihu
  `
    .trim()
    .split(/\s+/),
)
/** The same for names of one letter and those that mean something else elsewhere. */
const SHORT_NETWORKS = /(?:^|\.)(?:t\.me|wa\.me|about\.me|angel\.co)$/i

/** What stands before one person's page, or before their name: `thanks?first_name=Ngozi`. */
const OF_PEOPLE =
  /^(?:@.*|~.*|(?:\w*[-_])?(?:first|last|full|user|nick|sur|vor|nach)?names?|(?:pre)?nom|nombre|nome|apellidos?|e-?mail|login|handle|to|dear|hello|hi|hallo|bonjour|hola|welcome|willkommen|bienvenue|thanks|thank-?you|danke|merci|gracias|in|u|p|r|users?|members?|profiles?|profil|people|persons?|teams?|authors?|staff|accounts?|respondents?|participants?|customers?|clients?|contacts?|candidates?|invit\w*|responses?|answers?|nutzer|mitglieder|personen|autor\w*|kunden|teilnehmer\w*|equipe|membres?|utilisateurs?|usuarios?|miembros|utenti|persone)$/i

/** Parts of a day, and the numbers of pages in a list. */
const DAYS_AND_PAGES =
  /\/(?:19|20)\d\d(?=[/?#]|$)(?:\/\d\d?(?=[/?#]|$)){0,2}|(?:\/|\b)page[/=]\d+/gi

/** `1234`, `a8f3k2`, `3f2504e0`, `kXmPq`: nobody calls a page so. */
const TOKEN = /^(?=.*\d)(?:\d{4,}|(?=.*[a-z])[a-z\d]{6,})$|[a-z][A-Z]/
const YEAR = /^(?:19|20)\d\d$/

/**
 * Whether links only name the pages of one site, as a list of the most visited ones does: none of them
 * may lead to a person, or have what tells one respondent's from another's.
 */
export function arePages(answers: readonly string[]): boolean {
  if (answers.length < 2) return false
  const links = answers.map((answer) => LINK.exec(answer))
  const sites = new Set(links.map((link) => site(link?.[1] ?? link?.[2] ?? '')))
  const [one = ''] = sites
  if (links.includes(null) || sites.size > 1 || isOfPeople(one)) return false
  const paths = links.map((link) => partsOf(link![3]!))
  // `/priya-sharma`, `/ngozi-obi`
  const pairs = paths.filter((parts) => /^\p{L}+[-_.+]\p{L}+$/u.test(parts.at(-1) ?? '')).length
  return pairs <= paths.length / 2 && !paths.some(leadsToOne)
}

const site = (host: string): string => host.toLowerCase().replace(/^www\./, '')

function isOfPeople(host: string): boolean {
  const names = host.replace(/:\d+$/, '').split('.').slice(0, -1)
  return (
    SHORT_NETWORKS.test(host) ||
    names.some((name) => NETWORKS.has(name) || /\d{4}/.test(name) || beginsWithName(name))
  )
}

const partsOf = (path: string): string[] =>
  path
    .replace(DAYS_AND_PAGES, '')
    .split(/[/?#&=]/)
    .filter(Boolean)
    .map(decoded)

const leadsToOne = (parts: readonly string[]): boolean =>
  parts.some((part, at) => {
    const words = part.split(/[^\p{L}\p{M}\d]+/u).filter(Boolean)
    return (
      (OF_PEOPLE.test(part) && at < parts.length - 1) ||
      /^[@~]|^\d+$/.test(part) ||
      words.some((word) => TOKEN.test(word) && !YEAR.test(word)) ||
      beginsAsName(words.join(' '))
    )
  })

function decoded(part: string): string {
  try {
    return decodeURIComponent(part)
  } catch {
    return part
  }
}
