/*
 * Checks that `arePages` accepts a list of one site's ordinary pages and refuses it as soon as a
 * single link may lead to a person. Each case adds one such link to pages that have just passed on
 * the same site, so the added link alone must turn the result.
 */
import { expect, test } from 'vitest'
import { arePages } from './page-links'

const PAGES = [
  ...['', 'pricing', 'features', 'faq', 'blog/2026/05/12/how-we-doubled-our-sales', 'docs/api/v2'],
  ...[
    'help/getting-started-with-the-app',
    'blog?page=2',
    'terms',
    'thank-you',
    '10-tips-for-better-surveys',
  ],
]
const SITES = ['https://shop.example/', 'http://www.acme.co.uk/', 'docs.acme.com/', '/']

/** How a link names somebody, by their name and by a number of theirs. */
const PEOPLE = ['Anna Schmidt', 'Priya Sharma', 'Ngozi Obi', 'Kim Lee', 'Jürgen Groß']
/**
 * Behind `survey/` only their form gives them away: `7` is all digits, `a8f3k2` mixes letters and
 * digits, and `kXmPqRtZ` has a capital behind a small letter.
 */
const NUMBERS = ['7', '1234', 'a8f3k2', '3f2504e0-4f89-11d3', 'kXmPqRtZ']

test('links to one site’s pages are told from those that lead to somebody', () => {
  for (const site of SITES) {
    expect(arePages(PAGES.map((page) => site + page)), site).toBe(true)
    const with_ = (...links: string[]) => arePages([...PAGES.map((page) => site + page), ...links])
    for (const id of NUMBERS)
      for (const form of ['r/', 'survey?id=', 'survey/', 'p?utm_source=a&x='])
        expect(with_(site + form + id), site + form + id).toBe(false)
    for (const person of PEOPLE) {
      const slug = person.toLowerCase().replace(' ', '-')
      const [first] = slug.split('-')
      for (const before of ['thanks?name=', 'a?page=2&first_name=', 'thank-you/', 'welcome/'])
        expect(with_(site + before + first), before + first).toBe(false)
      for (const link of [`${site}team/${slug}`, `${site}@${slug}`, `${site}u/${slug}`])
        expect(with_(link), link).toBe(false)
      for (const link of [`https://${slug}.example/`, `https://linkedin.com/in/${slug}`, slug])
        expect(with_(link), link).toBe(false)
    }
    // Where nothing else tells, pages that are all called so may be people's.
    const all = PEOPLE.map((person) => site + encodeURIComponent(person.replace(' ', '.')))
    expect(arePages(all), site).toBe(false)
  }
  // The same pages passed above, so here the host decides.
  for (const site of [
    'https://linkedin.com/',
    'https://annaschmidt.de/',
    'https://de.linkedin.com/',
  ])
    expect(arePages(PAGES.map((page) => site + page)), site).toBe(false)
  // One link has no others to be compared with.
  expect(arePages(['https://acme.com'])).toBe(false)
})
