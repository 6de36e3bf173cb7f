/** The screens of an invented program, as an interviewee shares them. */

const STEPS = ['Your account', 'Your company', 'Sign-in', 'First board', 'Your team']

/**
 * Steps count from 0. With step 2, the first two show a tick, “Sign-in” shows 3 and is marked as
 * the present one, and the others show 4 and 5 in grey. The content is put in as HTML, unescaped,
 * as everywhere in these screens.
 */
const setUp = (step, content) => `
  <ol class="steps">${STEPS.map(
    (name, at) =>
      `<li class="${at < step ? 'done' : at === step ? 'now' : ''}"><i>${at < step ? '✓' : at + 1}</i>${name}</li>`,
  ).join('')}</ol>
  <section class="card">${content}</section>`

/**
 * The wide card stands alone, without the list of steps: these are screens from after the set-up.
 */
const page = (title, content) => `<section class="card wide"><h1>${title}</h1>${content}</section>`

/**
 * A finished string, as is the sheet below, while the other screens are functions that take a kind
 * or numbers. The interviews therefore name it without calling it.
 */
export const welcome = setUp(
  0,
  `<h1>Welcome to Hearthboard</h1>
   <p>One place for what your team does next. Setting it up takes about 15 minutes.</p>
   <b class="button">Start</b>`,
)

/** Connecting single sign-on, where two of three people stop. */
export const form = (kind) =>
  setUp(
    2,
    `<h1>Connect single sign-on</h1>
     <p>${kind === 'certificate' ? 'Upload the signing certificate of your identity provider.' : 'Ask your identity provider for these.'}</p>
     ${
       kind === 'certificate'
         ? '<div class="drop">certificate.pem</div><p class="warn">Waiting for: Security team</p>'
         : '<label>Entity ID</label><div class="field bad"></div><label>Metadata address</label><div class="field bad"></div>'
     }
     <b class="button off">Continue</b>${kind === 'skip' ? '<u>Skip for now</u>' : ''}`,
  )

/**
 * Each column is a list whose first entry is the heading and whose others are cards, so a list of
 * one is an empty column. A new kind needs its title in board as well, under the same key; a kind
 * that is missing here throws there, when its columns are mapped.
 */
const COLUMNS = {
  rooms: [
    ['Rooms', 'Oak, 6 seats', 'Birch, 12 seats'],
    ['Holidays', 'Week 28', 'Week 29'],
    ['To do'],
  ],
  closing: [
    ['To do', 'Check invoices', 'Send reminders'],
    ['Doing', 'Month-end close'],
    ['Done', 'Import accounts'],
  ],
  half: [['To do', 'Spring campaign', 'New price list'], ['Doing'], ['Done']],
  friday: [
    ['To do', 'Spring campaign'],
    ['Doing', 'Print order, due Friday'],
    ['Done', 'Price list'],
  ],
}

/**
 * A card that mentions Friday gets the coloured edge of the due class, so rewording “Print order,
 * due Friday” can lose it. The half-finished board also carries the warning about unsent
 * invitations.
 */
export const board = (kind) =>
  page(
    { rooms: 'Office', closing: 'Month-end close', half: 'Marketing', friday: 'Marketing' }[kind],
    `<div class="columns">${COLUMNS[kind]
      .map(
        ([name, ...cards]) =>
          `<div><h2>${name}</h2>${cards.map((card) => `<p class="${/Friday/.test(card) ? 'due' : ''}">${card}</p>`).join('')}</div>`,
      )
      .join('')}</div>${kind === 'half' ? '<p class="warn">8 invitations not sent</p>' : ''}`,
  )

/**
 * Leaving out the last argument draws an empty box, as for the teams that wait two weeks.
 */
const row = (name, state, on) =>
  `<li><i class="${on ? 'on' : ''}"></i>${name}<span>${state}</span></li>`

/**
 * Step 4 is the last, so the four before it are ticked. Karin is ticked for both “one” and “all”;
 * the others are ticked for “all”, with “11 people” beside them, and say “Later” for “one”. The
 * kind “teams” shows departments instead.
 */
export const invites = (kind) =>
  setUp(
    4,
    `<h1>Invite your team</h1><ul>${
      kind === 'teams'
        ? row('Finance', 'Invited', true) +
          row('Sales', 'In two weeks') +
          row('Warehouse', 'In two weeks')
        : row('Karin', '', true) +
          row('Everyone else', kind === 'one' ? 'Later' : '11 people', kind === 'all')
    }</ul><b class="button">Send</b>`,
  )

/**
 * The bar shows the exact share, while the twelve dots round it to twelfths: 9 of 12 gives 75% and
 * nine dots, 187 of 204 gives about 91.7% and eleven. The total must be above zero, as both divide
 * by it.
 */
export const people = (joined, all) =>
  page(
    'People',
    `<p>${joined} of ${all} have joined</p>
     <div class="bar"><i style="width:${(100 * joined) / all}%"></i></div>
     <div class="dots">${Array.from({ length: 12 }, (_, at) => `<i class="${at < Math.round((12 * joined) / all) ? 'on' : ''}"></i>`).join('')}</div>`,
  )

/**
 * Each text is one row with its cells parted by bars, so “||” splits into three empty cells. Such
 * a row keeps its height through the td rule in STYLE.
 */
export const sheet = page(
  'list-FINAL-2.xlsx',
  `<table>${['Spring campaign|Jo|open', 'Price list|Sam|done', 'Print order|?|?', '||', '||']
    .map(
      (line) =>
        `<tr>${line
          .split('|')
          .map((cell) => `<td>${cell}</td>`)
          .join('')}</tr>`,
    )
    .join('')}</table><p class="warn">Last opened on 14 June</p>`,
)

/**
 * Drawn in the 200 by 200 square of the portrait, over the head, so each shape must leave the face
 * free. The shapes name no fill and take the person's hair colour from the group around them. The
 * keys are the values that a person's style may have.
 */
const HAIR = {
  bob: '<path d="M100 34c-40 0-54 30-52 62l2 46h22V92c24-2 44-12 54-26 6 12 10 20 12 28v48h14l4-46c2-32-16-62-56-62Z"/>',
  short:
    '<path d="M100 36c-34 0-50 22-46 56 4-12 10-18 16-22 20 6 42 4 58-4 8 6 14 14 18 26 4-34-12-56-46-56Z"/>',
  bun: '<circle cx="100" cy="24" r="19"/><path d="M100 36c-36 0-50 26-46 58 8-20 26-32 46-32s38 12 46 32c4-32-10-58-46-58Z"/>',
}

/** The interviewee's small picture; the mouth moves with the sound. */
export const portrait = ({ skin, hair, style, top, room }, { speaks, blinks }) => `
  <svg viewBox="0 0 200 200" style="background:${room}">
    <rect x="128" y="20" width="52" height="70" fill="#fff" opacity=".55"/>
    <path d="M24 200c2-36 32-52 76-52s74 16 76 52Z" fill="${top}"/>
    <path d="M84 128h32v24c0 8-32 8-32 0Z" fill="${skin}" style="filter:brightness(.9)"/>
    <ellipse cx="100" cy="96" rx="40" ry="46" fill="${skin}"/>
    <g fill="${hair}">${HAIR[style]}</g>
    <g fill="#2a211d">${
      blinks
        ? '<rect x="79" y="97" width="11" height="2.5" rx="1"/><rect x="110" y="97" width="11" height="2.5" rx="1"/>'
        : '<circle cx="84.5" cy="97" r="4"/><circle cx="115.5" cy="97" r="4"/>'
    }</g>
    ${
      speaks
        ? '<ellipse cx="100" cy="121" rx="9" ry="6" fill="#7a3530"/>'
        : '<path d="M90 119c6 5 14 5 20 0" fill="none" stroke="#7a3530" stroke-width="3" stroke-linecap="round"/>'
    }
  </svg>`

/**
 * The sizes depend on each other. Header and main, 56 and 664 high, fill the 720 of the body. The
 * steps and their card end 982 from the left (44 + 290 + 28 + 620) and a wide card ends at 944, so
 * both stay clear of the interviewee's picture, which begins at 1022 (1280 - 26 - 232). Order
 * matters too: .wide and .off override .card and .button because they come later. A weight other
 * than 400, 500 or 600 needs its font embedded by make-clips.js.
 */
export const STYLE = `
  * { box-sizing: border-box; margin: 0; padding: 0; list-style: none }
  body { width: 1280px; height: 720px; background: #eef1f4; font: 400 25px/1.45 'IBM Plex Sans'; color: #2b3440 }
  header { height: 56px; background: #dde3ea; display: flex; align-items: center; justify-content: center }
  header b { width: 460px; height: 30px; border-radius: 15px; background: #f8fafb }
  main { display: flex; gap: 28px; padding: 34px 44px; height: 664px; align-items: flex-start }
  .steps, .card { background: #fff; border-radius: 12px; padding: 30px }
  .steps { width: 290px; min-height: 470px; flex: none; color: #6b7684 } .steps li { display: flex; align-items: center; gap: 14px; padding: 11px 0 }
  .steps i { width: 32px; height: 32px; border-radius: 16px; background: #e6eaee; font: 500 17px/32px 'IBM Plex Sans'; text-align: center; color: #6b7684 }
  .steps .done i, .steps .now i { background: #2c7a63; color: #fff } .steps .now { color: #2b3440; font-weight: 500 }
  .card { flex: 1; max-width: 620px; min-height: 470px; padding: 36px 40px } .wide { max-width: 900px }
  h1 { font-size: 35px; font-weight: 600; margin-bottom: 14px } h2 { font-size: 21px; font-weight: 600; color: #6b7684; margin-bottom: 10px }
  p { margin-bottom: 20px } label { display: block; font-size: 21px; margin: 8px 0 4px }
  .field { height: 46px; border: 2px solid #cfd6dd; border-radius: 7px } .bad { border-color: #d2695a }
  .drop { border: 2px dashed #b4bec9; border-radius: 9px; padding: 30px; text-align: center; color: #8893a0; margin-bottom: 16px }
  .button { display: inline-block; background: #2c7a63; color: #fff; border-radius: 7px; padding: 9px 28px; font-weight: 500; margin-top: 20px } .off { background: #b9cfc7 }
  u { display: block; margin-top: 12px; font-size: 19px; color: #97a1ac }
  .warn { color: #a4552f; font-weight: 500; margin-top: 18px }
  .columns { display: flex; gap: 20px } .columns div { flex: 1; background: #f1f4f6; border-radius: 9px; padding: 18px; min-height: 330px }
  .columns p { background: #fff; border-radius: 7px; padding: 10px 14px; font-size: 21px; margin-bottom: 10px } .columns .due { border-left: 6px solid #d99a3a }
  ul li { display: flex; align-items: center; gap: 14px; padding: 12px 0; border-bottom: 1px solid #e6eaee } ul span { margin-left: auto; color: #8893a0 }
  ul i { width: 26px; height: 26px; border-radius: 6px; border: 2px solid #b4bec9 } ul .on { background: #2c7a63; border-color: #2c7a63 }
  .bar { height: 16px; border-radius: 8px; background: #e6eaee; overflow: hidden; margin-bottom: 34px } .bar i { display: block; height: 100%; background: #2c7a63 }
  .dots { display: grid; grid-template-columns: repeat(6, 62px); gap: 18px } .dots i { height: 62px; border-radius: 31px; background: #e6eaee } .dots .on { background: #a9cdbf }
  table { border-collapse: collapse; width: 100% } td { border: 1px solid #d5dbe1; height: 46px; padding: 0 14px; width: 33% }
  aside { position: absolute; right: 26px; bottom: 26px; width: 232px; height: 232px; border-radius: 14px; overflow: hidden; border: 5px solid #fff }
  aside.speaks { border-color: #58a98f }
`
