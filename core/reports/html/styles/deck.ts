/*
 * Builds the deck's style sheet once, when the module loads, by writing the shared slide geometry
 * and neutral colours into a fixed template. Being a constant, it holds nothing of a single
 * report: colours and fonts of the brand reach it as CSS variables such as `--accent` and
 * `--serif`, and a slide's scale as `--fit`. On screen a slide is a size container up to 1100px
 * wide, and its `cqw` lengths follow that width. Print gives the slide a size in inches and a page
 * of its own, and drops the `DESK` ground around it.
 */
import { NEUTRALS } from '../../model/report-colours'
import {
  COVER_FIELD,
  EVIDENCE_GAP,
  inPageWidths,
  PAGE_SLIDE,
  SLIDE,
} from '../../model/slide-geometry'
import { DESK } from './base'

const { w, h } = SLIDE
/**
 * The single numbers are in `cqw`, hundredths of the slide's width, even `top` and `bottom`: a
 * 16:9 slide is 56.25cqw high, so a top of 5 would take about 9% of the height. `padX` keeps text
 * and foot off the sides; chapter slides and the cover use `insetX` instead. `body` holds the type
 * sizes for normal, dense and packed slides, each multiplied by `--fit`: a size of 2 at a fit of
 * 0.8 gives 1.6cqw. `chart` is a chart's least height and ignores `--fit`, so fitting shrinks the
 * text around a chart but not this floor.
 */
const { padX, top, bottom, insetX, body, chart } = PAGE_SLIDE
/**
 * Needed as plain values because a chapter slide points `--ink`, `--muted` and `--line` at the
 * colours that go on the accent, and everything inside inherits them. Boxes and tables there set
 * the variables back to dark on light, which `var(--ink)` could not do, as it would refer to
 * itself. The base sheet fills the same variables from `NEUTRALS`, so both places draw on one
 * source. `ink` is also the ground behind a clip, seen as bars where a picture is not 16:9.
 */
const { ink, muted, line } = NEUTRALS
/**
 * The share as a percentage, used twice so that the cover's two parts meet without a gap or an
 * overlap. The coloured field ends `100 - field` percent above the bottom edge, and the row below
 * it starts `field` percent from the top. A share of 0.6 gives 60: the field stops 40% above the
 * bottom, just where the row begins. These percentages count from the slide's height, unlike the
 * `cqw` lengths beside them.
 */
const field = COVER_FIELD * 100

/**
 * Lengths are shares of the slide's width (`cqw`), so that a slide looks the
 * same at every size. Fitting lowers a slide's `--fit` until nothing runs over.
 */
export const DECK_STYLE = `body.deck {
  display: flex;
  flex-direction: column;
  align-items: center;
  gap: 24px;
  padding: 24px;
  background: ${DESK};
}
.slide {
  --fit: 1;
  position: relative;
  flex: none;
  width: 100%;
  max-width: 1100px;
  aspect-ratio: 16 / 9;
  container-type: size;
  overflow: hidden;
  background: #ffffff;
  box-shadow: 0 1px 4px #3c321e33;
}
.slide__inner {
  position: absolute;
  inset: ${top}cqw ${padX}cqw ${bottom}cqw;
  display: flex;
  flex-direction: column;
  gap: calc(2.4cqw * var(--fit));
  font-size: calc(${body.normal}cqw * var(--fit));
  line-height: 1.45;
  --gap: 2cqw;
}
.slide--dense .slide__inner { gap: calc(1.8cqw * var(--fit)); font-size: calc(${body.dense}cqw * var(--fit)); --gap: 1.5cqw; }
.slide--packed .slide__inner { gap: calc(1.4cqw * var(--fit)); font-size: calc(${body.packed}cqw * var(--fit)); --gap: 1.1cqw; }
.slide__head { flex: none; }
.slide__head h2 { max-width: 82%; font-size: calc(3.5cqw * var(--fit)); line-height: 1.12; }
.slide__body h2 { font-size: calc(3.5cqw * var(--fit)); line-height: 1.12; }
.slide__body h3 { font-size: calc(2.4cqw * var(--fit)); }
.slide__body :is(h4, h5, h6) { font-size: calc(2cqw * var(--fit)); }

.slide__body {
  flex: 1 1 0;
  min-height: 0;
  display: flex;
  flex-direction: column;
  justify-content: safe center;
  gap: var(--gap);
}
.slide__body > * { flex: none; }
:is(.slide--text, .slide--packed) .slide__body, .slide__head + .slide__body { justify-content: flex-start; }
.slide__body > :is(p, ul, ol, pre, blockquote) { max-width: 74cqw; }
.slide__body > :is(p, .quote) + .quote { margin-top: 0.8cqw; }
.slide__body { --table: calc(var(--table-type) * 1cqw * var(--fit)); }
.slide__body table { font-size: var(--table); }
.slide__body :is(th, td) { padding: 0.36cqw 0.6cqw; line-height: 1.32; }

.slide__body.split { display: grid; grid-template-columns: repeat(2, minmax(0, 1fr)); gap: 5cqw; align-items: safe center; }
.slide__head + .slide__body.split { align-items: start; }
:is(.split__main, .split__quotes) { display: flex; flex-direction: column; gap: var(--gap); }
.split .quote blockquote { font-size: 1.15em; }
:is(.split, .evidence__panel) .finding { display: block; }
:is(.split, .evidence__panel) .finding__figure { padding: 0; }
:is(.split, .evidence__panel) .finding__figure + .finding__body { margin-top: 0.6em; padding: 0; border: 0; }
:is(.split, .evidence__panel) .finding--titled .finding__figure + .finding__body { margin-top: 0.2em; }

.slide__body.evidence { display: grid; grid-template: minmax(0, 1fr) / minmax(0, 2fr) minmax(0, 1fr); gap: ${inPageWidths(EVIDENCE_GAP).toFixed(3)}cqw; }
.evidence__visual { display: flex; flex-direction: column; min-height: 0; }
.evidence__panel {
  display: flex;
  flex-direction: column;
  gap: 1.4cqw;
  --table: 0.85em;
  overflow: hidden;
  padding: 2.4cqw 2.2cqw;
  border-radius: 0.8cqw;
  background: var(--panel);
  font-size: calc(1.6cqw * var(--fit));
  line-height: 1.4;
}
.evidence__panel--long { font-size: calc(1.3cqw * var(--fit)); }
.evidence__panel > * { flex: none; }
.evidence__panel strong { color: var(--primary); }
.evidence__panel .action { background: var(--paper); }
.evidence__panel .quote blockquote { font-size: 1.1em; }

/* Pictures share the room that is left, each as much as the other, and shrink before text does. */
:is(.slide__body, .evidence__visual) > :is(.output--chart, .image) {
  flex: 1 1 0;
  min-height: 0;
  display: flex;
  flex-direction: column;
}
/* A table needs no more than its rows; alone it stands below the heading. */
.slide__body:not(:has(> :is(.output--chart, .image))) > .output--table { flex: 1 0 auto; }
:is(.output--chart, .image) > * { flex: none; }
.output--chart > .output__chart, .image > img {
  flex: 0 1 auto;
  width: 100%;
  min-height: 0;
  object-fit: contain;
  object-position: left top;
}
.output--chart > .output__chart { min-height: ${chart}cqw; max-width: calc(var(--drawn) * 1cqw); }
.slide .output__value { font-size: calc(5.6cqw * var(--fit)); }

.slide--clip .slide__inner { gap: 1.5cqw; }
.clip-slide__kicker {
  flex: none;
  font-size: 1.25cqw;
  font-weight: 600;
  letter-spacing: 0.08em;
  text-transform: uppercase;
  color: var(--muted);
}
.clip-slide__media {
  flex: 1 1 0;
  min-height: 0;
  align-self: center;
  display: flex;
  flex-direction: column;
  align-items: center;
  justify-content: center;
  aspect-ratio: 16 / 9;
  max-width: 100%;
  overflow: hidden;
  border-radius: 0.6cqw;
  background: ${ink};
}
.clip-slide__media > :is(img, video) { display: block; width: 100%; min-height: 0; flex: 1 1 0; object-fit: contain; }
.clip-slide__media--audio { gap: 1.5cqw; padding: 2cqw; border: 1px solid var(--line); background: var(--paper); }
.clip-slide__media--audio > audio { flex: none; width: 60%; }
.clip-slide__caption { flex: none; align-self: center; max-width: 84%; margin-block: auto 0; text-align: center; }
.clip-slide__quote { font-family: var(--serif); font-size: calc(1.7cqw * var(--fit)); line-height: 1.4; }
.clip-slide__quote em { font-family: var(--sans); }
.clip-slide__label {
  margin-inline-start: 0.8em;
  font-family: var(--sans);
  font-size: 0.65em;
  color: var(--muted);
  font-variant-numeric: tabular-nums;
  white-space: nowrap;
}
.clip-slide__original { margin-top: 0.3em; font-size: calc(1.2cqw * var(--fit)); font-style: italic; color: var(--muted); }

.slide--chapter {
  --ink: var(--on-accent);
  --primary: var(--on-accent);
  --mark: var(--on-accent);
  --figure: var(--on-accent);
  --muted: var(--on-accent-muted);
  --line: var(--on-accent-muted);
  --on-mark: var(--accent);
  background: var(--accent);
  color: var(--ink);
}
.slide--chapter .slide__inner { inset-inline: ${insetX}cqw; }
.slide--chapter .question__label { font-size: 1.3cqw; }
.slide--chapter .question__text {
  max-width: 88%;
  margin-block: 1cqw 1.8cqw;
  font-size: calc(4.6cqw * var(--fit));
  line-height: 1.1;
}
.slide--chapter .question__answered { font-size: 1.5cqw; }
/* Boxes and pictures keep their light ground, and with it their dark text. */
.slide--chapter :is(.action, .output__table, .sample__card, table) {
  --ink: ${ink};
  --primary: ${ink};
  --muted: ${muted};
  --line: ${line};
  --figure: var(--accent-ink);
  color: var(--ink);
}
.slide--chapter :is(td, .output__chart) { background: #ffffff; }

.slide--cover { background: var(--paper); }
.cover__field {
  position: absolute;
  inset: 0 0 ${100 - field}%;
  display: flex;
  flex-direction: column;
  justify-content: flex-end;
  padding: 0 ${insetX}cqw 4.2cqw;
  background: var(--accent);
  color: var(--on-accent);
}
.cover__field .kicker { font-size: 1.3cqw; color: var(--on-accent-muted); }
.cover__field h1 { max-width: 88%; margin-top: 1.3cqw; font-size: calc(5.4cqw * var(--cover)); line-height: 1.06; color: var(--on-accent); }
.slide--long-title .cover__field h1 { font-size: calc(4.2cqw * var(--cover)); }
.cover__field .subtitle { max-width: 80%; margin-top: 1.6cqw; font-size: calc(2.1cqw * var(--cover)); line-height: 1.35; color: var(--on-accent-muted); }
.cover__base {
  position: absolute;
  inset: ${field}% ${insetX}cqw 0;
  display: flex;
  align-items: center;
  justify-content: space-between;
  gap: 4cqw;
}
.cover__base .logo { height: 4.4cqw; max-width: 26cqw; object-fit: contain; object-position: left center; }
.cover__meta { margin-inline-start: auto; text-align: right; font-size: 1.35cqw; line-height: 1.5; color: var(--muted); }
[dir="rtl"] .cover__meta { text-align: left; }

.slide__foot {
  position: absolute;
  inset: auto ${padX}cqw 2.3cqw;
  display: flex;
  justify-content: space-between;
  gap: 2cqw;
  padding-top: 1.2cqw; /* kept free of the slide's text */
  font-size: 1.05cqw;
  line-height: 1.3;
  color: var(--muted);
}
.slide--chapter .slide__foot { inset-inline: ${insetX}cqw; }
.slide__n { margin-inline-start: auto; font-weight: 600; color: var(--primary); font-variant-numeric: tabular-nums; }

@page { size: ${w}in ${h}in; margin: 0; }
@media print {
  body.deck { display: block; padding: 0; background: none; }
  .slide { width: ${w}in; max-width: none; height: ${h}in; aspect-ratio: auto; box-shadow: none; break-after: page; break-inside: avoid; }
  .slide:last-child { break-after: auto; }
}
`
