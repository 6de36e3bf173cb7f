import { NEUTRALS } from '../../model/report-colours'

/** Around slides and sheets of paper. */
export const DESK = '#e7e2d9'

/** For slides and pages alike. `brandStyle` gives the brand's variables. */
export const BASE_STYLE = `:root {
  color-scheme: light;
  --ink: ${NEUTRALS.ink};
  --muted: ${NEUTRALS.muted};
  --line: ${NEUTRALS.line};
  --paper: ${NEUTRALS.paper};
  --mark: var(--accent);
  --on-mark: var(--on-accent);
  --figure: var(--accent-ink);
  --drawn: 100;
}
*, *::before, *::after { box-sizing: border-box; }
html { -webkit-text-size-adjust: 100%; }
body {
  margin: 0;
  font-family: var(--sans);
  color: var(--ink);
  print-color-adjust: exact;
  -webkit-print-color-adjust: exact;
  overflow-wrap: break-word;
}
h1, h2, h3, h4, h5, h6, p, ul, ol, figure, blockquote, table, pre { margin: 0; }
h1, h2, h3, h4, h5, h6 {
  font-family: var(--serif);
  font-weight: 600;
  line-height: 1.2;
  color: var(--primary);
  text-wrap: balance;
  word-break: auto-phrase; /* Japanese has no blanks to break at. */
}
/* Each text runs the way its own words are written; in a report that is read from the right, all stand there. */
h1, h2, h3, h4, h5, h6, p, li, td, th, figcaption, span { unicode-bidi: plaintext; }
body[dir="rtl"] { text-align: right; }
body[dir="rtl"] :is(.output__chart, .image img) { object-position: right top; }
/* Items stand at their marks, also one in another language. */
:is(ul, ol)[dir] { text-align: start; }
body[dir="rtl"] ul:has(> li > a[href^="#section-"]) { text-align: right; }
:is(ul, ol)[dir] li { text-align: -webkit-match-parent; text-align: match-parent; }
.quote__body { text-align: start; }
p, li { text-wrap: pretty; }
img, video { max-width: 100%; }
ul, ol { padding-inline-start: 1.3em; }
li + li, li > :is(ul, ol, p) { margin-top: 0.35em; }
li::marker { color: var(--muted); }
blockquote { padding-inline-start: 1em; border-inline-start: 0.15em solid var(--line); color: var(--muted); }
hr { width: 100%; border: 0; border-top: 1px solid var(--line); }
code { font-family: Menlo, Consolas, monospace; font-size: 0.9em; }
pre { white-space: pre-wrap; overflow-wrap: anywhere; }
a { color: var(--figure); text-underline-offset: 0.15em; }
a[href^="#section-"] {
  margin-inline-start: 0.5em;
  font-size: 0.72em;
  font-weight: 400;
  color: var(--muted);
  text-decoration: none;
  white-space: nowrap;
}
table { width: 100%; border-collapse: collapse; }
/* Each cell stands on its column's side, whichever way its own words run. */
th, td { padding: 0.4em 0.6em; border: 1px solid var(--line); text-align: left; vertical-align: top; }
body[dir="rtl"] :is(th, td) { text-align: right; }
.long-word { overflow-wrap: anywhere; }
th { background: var(--paper); font-weight: 600; }

/* A summary: each row leads to the section that says more. */
ul:has(> li > a[href^="#section-"]) { padding: 0; list-style: none; border-bottom: 1px solid var(--line); }
ul:has(> li > a[href^="#section-"]) > li {
  margin: 0;
  padding: 0.45em 0;
  border-top: 1px solid var(--line);
  font-weight: 600;
}
ul:has(> li > a[href^="#section-"]) > li > :is(ul, ol, p) { font-weight: 400; }

.kicker {
  color: var(--muted);
  font-weight: 600;
  letter-spacing: 0.08em;
  text-transform: uppercase;
}

.quote__body { position: relative; padding-inline-start: 1.9em; }
.quote__body:not(:has(> .quote__mark)) { padding: 0; }
.quote__mark {
  position: absolute;
  inset-block-start: -0.02em;
  inset-inline-start: 0;
  font: 600 3.4em/1 var(--serif);
  color: var(--mark);
}
.quote blockquote {
  padding: 0;
  border: 0;
  font: 400 1.3em/1.35 var(--serif);
  color: var(--ink);
  text-wrap: pretty;
}
.quote blockquote:has(> em) { font: inherit; }
.quote em { font-family: var(--sans); }
.quote figcaption {
  unicode-bidi: normal;
  margin-top: 0.5em;
  font-size: 0.78em;
  color: var(--muted);
  font-variant-numeric: tabular-nums;
}
.quote__original { margin-top: 0.4em; font-size: 0.8em; font-style: italic; color: var(--muted); }
.quote--clip { display: flex; flex-direction: column; gap: 0.9em; }

.clip { position: relative; width: 100%; overflow: hidden; border-radius: 6px; background: ${NEUTRALS.ink}; }
.clip > * { display: block; width: 100%; }
/* A phone's upright recording would fill a page, or the window. */
.clip > :is(img, video) { max-height: 4.2in; object-fit: contain; }
.clip--audio { border: 1px solid var(--line); background: var(--paper); }
.clip--print { align-self: start; width: fit-content; min-height: 3em; }
.clip--print > img { width: auto; }
.clip__caption {
  position: absolute;
  inset-block-end: 0;
  inset-inline-start: 0;
  width: auto;
  max-width: 100%;
  padding: 0.4em 0.8em;
  border-start-end-radius: 6px;
  background: ${NEUTRALS.ink}c7;
  color: #ffffff;
  font-size: 0.75em;
}

.finding { display: flex; align-items: center; }
.finding__figure { flex: none; min-width: 4.6em; padding-inline-end: 1.4em; }
.finding__n {
  display: block;
  font: 600 3.6em/0.95 var(--serif);
  font-variant-numeric: lining-nums;
  color: var(--figure);
}
.finding__of { display: block; margin-top: 0.3em; font-size: 0.78em; line-height: 1.3; color: var(--muted); white-space: nowrap; }
.finding__body { flex: 1; min-width: 0; }
.finding__figure + .finding__body { padding-inline-start: 1.4em; border-inline-start: 1px solid var(--line); }
.finding__headline {
  font: 600 1.45em/1.22 var(--serif);
  color: var(--primary);
  text-wrap: balance;
}
.finding__seen { font-size: 0.85em; color: var(--muted); }
.finding__note { font-size: 0.78em; color: var(--muted); }
.finding__headline + * { margin-top: 0.5em; }

.badge {
  width: fit-content;
  margin-bottom: 0.7em;
  padding: 0.15em 0.9em;
  border-radius: 99em;
  font-size: 0.75em;
  font-weight: 600;
}
.badge:last-child { margin-bottom: 0; }
.badge--blocker { background: var(--worse); color: var(--on-worse); }
.badge--major { background: var(--worse-tint); color: var(--worse-ink); }
.badge--minor { background: var(--neutral-tint); color: ${NEUTRALS.ink}; }
.badge--suggestion { box-shadow: inset 0 0 0 1px var(--line); color: var(--muted); }

.question__num { display: none; }
.question__label {
  font-size: 0.8em;
  font-weight: 600;
  letter-spacing: 0.08em;
  text-transform: uppercase;
  color: var(--figure);
}
.question__answered { font-size: 0.85em; color: var(--muted); }

.questions { display: flex; flex-direction: column; gap: 0.8em; padding: 0; list-style: none; }
.questions > li { display: flex; gap: 0.9em; margin: 0; }
.questions__n {
  flex: none;
  width: 1.7em;
  height: 1.7em;
  border-radius: 50%;
  background: var(--mark);
  color: var(--on-mark);
  font-weight: 600;
  line-height: 1.7;
  text-align: center;
  font-variant-numeric: tabular-nums;
}
.questions__body { flex: 1; min-width: 0; }
.questions__text { font: 400 1.15em/1.4 var(--serif); }
.questions__reason { margin-top: 0.2em; font-size: 0.85em; color: var(--muted); }

.sample { display: grid; grid-auto-columns: minmax(0, 1fr); grid-auto-flow: column; gap: 1.2em; width: 100%; }
.sample__card { padding: 1.1em 1.2em 1.2em; border-top: 0.2em solid var(--accent); background: var(--panel); }
.sample__card > * { font-size: 0.85em; }
.sample__card > .sample__label {
  font-size: 0.75em;
  font-weight: 600;
  letter-spacing: 0.08em;
  text-transform: uppercase;
  color: var(--accent-ink);
}
.sample__label + :not(.sample__facts) { margin-top: 0.5em; }
.sample__card > .sample__facts {
  margin: 0.35em 0 0.5em;
  font: 600 1.2em/1.3 var(--serif);
  color: var(--primary);
}

.output { width: 100%; }
.output__title { font: 600 1em/1.3 var(--serif); color: var(--primary); text-wrap: balance; }
.output__caption { margin-top: 0.2em; font-size: 0.85em; color: var(--muted); }
.output__value {
  font: 600 3.4em/1.15 var(--serif);
  font-variant-numeric: lining-nums;
  color: var(--figure);
}
.output__figure-line { font-size: 0.9em; }
.output__table { margin-top: 0.6em; font-size: 0.9em; }
.output__chart { display: block; margin-top: 0.6em; }
.output__footnote { margin-top: 0.7em; font-size: 0.72em; color: var(--muted); }
.output .num { text-align: right; font-variant-numeric: tabular-nums; }
body[dir="rtl"] .output .num { text-align: left; }
.output td.num { white-space: nowrap; }
.output .sig { text-align: center; font-weight: 700; }
.output .tone-better { color: var(--better); font-weight: 700; }
.output .tone-worse { color: var(--worse); font-weight: 700; }
.output .tone-neutral { color: var(--muted); }
table.fitted { table-layout: fixed; }
table.fitted :is(th, td) { padding: 0.3cqw 0.6cqw; overflow-wrap: anywhere; line-height: 1.32; }

.image img { display: block; }
.image__caption { margin-top: 0.6em; font-size: 0.75em; color: var(--muted); }

.action {
  padding: 0.8em 1.1em 0.9em;
  border-inline-start: 0.25em solid var(--accent);
  border-start-end-radius: 0.4em;
  border-end-end-radius: 0.4em;
  background: var(--accent-tint);
}
.action__label {
  margin-bottom: 0.2em;
  font-size: 0.75em;
  font-weight: 600;
  letter-spacing: 0.08em;
  text-transform: uppercase;
  color: var(--accent-ink);
}
`
