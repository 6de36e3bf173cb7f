/*
 * Holds the conversion of web pages to two promises: small pages must give an exact Markdown text,
 * and very long pages of one repeated fragment must stay within a limit of processor time. Both
 * tables of cases go through htmlMarkdown alone, so each page passes the whole chain: its styles
 * are gathered, its tags and text are read in order, hidden parts are left out, and the finished
 * blocks are joined. A failing case therefore tells which input went wrong, but not which step.
 * The reader is made anew for every reading, so no open tag or list of one case reaches the next.
 */
import { expect, test } from 'vitest'
import { cpuTime, LONG_MS } from '../../../../test/cpu-time'
import { htmlMarkdown } from './html'

// A row is a title, a page and its Markdown. Line breaks and indents within backticks belong to
// the page; outside preformatted text, a run of blanks becomes one space unless the styles keep
// lines. In a case about styles that hide something, some other text has to stay visible: when the
// first reading gives an empty string, htmlMarkdown reads again with an empty visibility map. So
// `.p{display:none}` with `<div class=p>a` gives nothing at first and then `a`, while the case of
// the open tab gives just `2`, as one paragraph is shown and no second reading follows.
test.each([
  [
    'a page',
    '<!doctype html><html><head><title>T</title></head><body><h2>What *we* saw</h2><p>Very <b>loud </b>and <em>clear</em></p>',
    '## What \\*we\\* saw\n\nVery **loud** and _clear_',
  ],
  [
    'scripts and styles',
    'a<script>document.write("<p>no</p>")</script><STYLE>p{}</style ><svg/><p>b',
    'a\n\nb',
  ],
  [
    'nested lists',
    '<ul><li>One<ul><li>Two</li><li>Three</li></ul></li><li>Four</li></ul><ol start=5><li>First</ol><ol start=6><li>Second</ol>',
    '- One\n  - Two\n  - Three\n- Four\n\n1. First\n2. Second',
  ],
  [
    'paragraphs in list items',
    '<ul><li><p>One</p></li><li></li><li><div><p>Two</p></div></li></ul><p>After</p>',
    '- One\n- Two\n\nAfter',
  ],
  [
    'links',
    '<a href="https://a.b/c?d=1&amp;e=2"> here </a><a href=\'/local\'>there</a> <a title="a > b" href=mailto:a@b.c>mail</a>',
    '[here](https://a.b/c?d=1&e=2) there [mail](mailto:a@b.c)',
  ],
  [
    'code',
    '<code>snake_case <a href="http://a.b"><b>c</b></a></code> <b>d</b><pre>\n  if (a < b) &amp;&amp; *c*\n</pre>',
    '`snake_case c` **d**\n\n```\n  if (a < b) && *c*\n```',
  ],
  [
    'named letters and signs',
    'M&uuml;ller &amp; &Uuml;nal &rarr; &bdquo;5&frac12;&nbsp;&euro;&ldquo; so&shy;fo\u00adrt &amp;uuml; &bogus;',
    'Müller & Ünal → „5½ €“ sofort &uuml; &bogus;',
  ],
  [
    'letters that editors name, and the places and open ends of old pages',
    '&Kappa;&alpha;&lambda;ή &Lstrok;&oacute;d&zacute; don&#146;t &#x96; caf&eacute&nbsp5 ?a=1&copy=2',
    'Καλή Łódź don’t – café 5 ?a=1&copy=2',
  ],
  [
    'one heading over two lines, and bold words in pieces',
    '<title>T</title><h1>One<br>Two</h1><ul><li>a<br>b</ul><b>re</b><b>de<strong>sign</strong></b> <q>so</q>',
    '# One Two\n\n- a\n  b\n\n**redesign** “so”',
  ],
  [
    'marks within marks, and over two lines',
    '<b>a<i>b</i></b>c <i>d <b>e</b></i>f <b>Why<br>1. So</b> <code>a<br>b</code> <i>ре</i>дизайн',
    '**ab**c d **e**f **Why**\n**1. So** `a`\n`b` *ре*дизайн',
  ],
  [
    'headings that hold blocks, and one that was never ended',
    '<h1><div>Pay</div><div>Fast</div></h1><h2><p>Why</p></h2><h3>How<p>So',
    '# Pay Fast\n\n## Why\n\n### How\n\nSo',
  ],
  [
    'a mail’s lines, and words parted by nothing that shows',
    '<div style="white-space:pre-wrap">Hello,\n\n* a\n* b</div><p style="white-space:pre-line">c\nd<p>e\nf\ufeffg\u2060h',
    'Hello,\n\n\\* a\n\\* b\n\nc\nd\n\ne fgh',
  ],
  [
    'words that stand apart by the page’s styles',
    `<style>.k{display:block}.r{display:flex}.drop{display:block;float:left}cite,.big.part{display:block}</style>a<cite>b</cite><h2><span class=k>News</span>Pay</h2><div class=r><b>Ana</b><i>7 May</i></div><p>
      <span style="display:inline-block;width:9%">1</span><span style="display:inline-block;width:9%">2</span>. <span class=drop>T</span>h<span class=part>e</span>`,
    'a\nb\n\n## News Pay\n\n**Ana** _7 May_\n\n1 2. The',
  ],
  [
    'menus, and what only those hear who have the page read to them',
    '<style>.v{position:absolute;clip:rect(0 0 0 0)}#menu,nav,i.x{display:none}.on{display:inline}</style><nav class=on>a</nav><div id=menu>b</div><nav>b</nav><i class=x>b</i>a<span class="sr-only">b</span><i class=v>c</i><p style="mso-hide:all">d',
    'a\n\na',
  ],
  [
    'lists and titles of word processors',
    `<p class=MsoTitle>Plan<p class=MsoTitle>&nbsp;</p><p>For you<p class=MsoListParagraph style='text-indent:-18.0pt'><span style='font-family:Symbol'>·<span style='font:7.0pt "Times New Roman"'>&nbsp;&nbsp; </span></span>One
      <p style='margin-left:72.0pt'>o<span style='font:7.0pt "Times New Roman"'>&nbsp; </span>Two<h2>1.<span style='font:7.0pt "Times New Roman"'>&nbsp; </span>Why</h2>
      <ol class="lst-kix_a-0" start=1><li>a</ol><ul class="lst-kix_a-1"><li>b</ul><ol class="lst-kix_a-0" start=2><li>c</ol>`,
    '# Plan\n\nFor you\n\n- One\n  - Two\n\n## 1. Why\n\n1. a\n  - b\n2. c',
  ],
  [
    'a title in large letters, below the header of a page',
    '<meta name="generator" content="LibreOffice 7.4"/><body><div title="header"><p>Page 1</p></div><p><font face="A"><font size="6"><b>Our</b></font></font><font size="6"> plan</font></p><p><font size="6">A</font> word',
    '# **Our** plan\n\nA word',
  ],
  [
    'signs that Markdown would take for its own',
    '<p>&gt; 50 % agreed,<br>&gt;= 18 years<br>2024. Then<blockquote><h3>Re</h3></blockquote><pre>```\nx</pre><i>re</i>design <i>a_b</i> <code>a`b</code>',
    '\\> 50 % agreed,\n\\>= 18 years\n2024\\. Then\n\n> Re\n\n~~~\n```\nx\n~~~\n\n*re*design *a\\_b* a\\`b',
  ],
  [
    'a link over two lines, to an address with brackets',
    '<a href="https://a.b/Foo_(bar)">one<br>two</a>',
    '[one two](https://a.b/Foo_%28bar%29)',
  ],
  ['images', 'See <img src=x alt="a_chart"><img src=y>', 'See _a\\_chart_'],
  [
    'quotes and rules',
    '<blockquote>One<br>Two<hr>Three</blockquote>',
    '> One\n> Two\n\n---\n\n> Three',
  ],
  [
    'a table whose end tags are left out',
    '<table><caption>Ages</caption><tr><td><p>a</p><p>b</p><td>c|d<tr></tr><tr><td><ul><li>1</li></ul><td>2</table><p>End',
    'Ages\n\n| a b | c\\|d |\n| --- | --- |\n| 1 | 2 |\n\nEnd',
  ],
  [
    'merged cells keep the values behind them under their headings',
    '<table><tr><th rowspan=2>Who<th colspan="2">Likes<th>Age<tr><th>Tea<th>Milk<tr><td colspan=3>nobody</td><td>7</td></tr><tr><td colspan=99999>all</table>',
    '| Who | Likes |  | Age |\n| --- | --- | --- | --- |\n|  | Tea | Milk |  |\n| nobody |  |  | 7 |\n| all |  |  |  |',
  ],
  [
    'words are whole in a table, too, and those of a form stand apart',
    '<table><tr><td>H<sub>2</sub>O <span>Da</span>ily<div>No</div></table><label>Daily</label><label>Never</label><select><option>Lisbon<option>Porto</select>',
    '| H2O Daily No |\n| --- |\n\nDaily Never Lisbon Porto',
  ],
  [
    'a printed mail, and who is quoted in a forum',
    '<table><tr><td>Ana<td>1 May<tr><td colspan=2><table><tr><td>Hello<br><br>Bye</table></table><blockquote><cite>Bo wrote:</cite>Yes</blockquote>',
    'Ana\n\n1 May\n\nHello\n\nBye\n\n> Bo wrote: Yes',
  ],
  [
    'a closed list with the answer that was chosen',
    '<p>City: <select><option>Lisbon<option selected>Porto</option><option>Faro</select><p><select><option selected>Any<option>One</select><select multiple><option>A<option selected>B</select>',
    'City: Porto\n\nAny One A B',
  ],
  [
    'a table within a cell',
    '<table><tr><th>x<td>a<table><tr><td>b</td><td>c</td></tr></table>d</td></tr></table>',
    '| x | a b c d |\n| --- | --- |',
  ],
  ['code that would end its cell', '<table><tr><td><code>a|b_c</code>', '| a\\|b\\_c |\n| --- |'],
  [
    'tables that only give a page its places',
    '<table><tr><td>Menu<td><h1>News</h1><p>One<table><tr><td>Who<td>Age<tr><td>Ana<td>7</table><ul><li>a</ul></table><table role=presentation><tr><td>x<td><table><tr><td>y</table></table>',
    'Menu\n\n# News\n\nOne\n\n| Who | Age |\n| --- | --- |\n| Ana | 7 |\n\n- a\n\nx\n\ny',
  ],
  [
    'a text of several sections in a page’s place, and headings in a table',
    '<table><tr><td colspan=2>Blog<tr><td>Menu<td><h2>One</h2>a<h2>Two</h2>b</table><table><tr><td><h3>Ana</h3><td><h3>Bo</h3><tr><td>1<td>2</table>',
    'Blog\n\nMenu\n\n## One\n\na\n\n## Two\n\nb\n\n| Ana | Bo |\n| --- | --- |\n| 1 | 2 |',
  ],
  ['marks that outlive their block', '<p><b>One<p>Two</b> three', 'One\n\n**Two** three'],
  [
    'comments, declarations and broken tags',
    '<?xml version="1.0"?><!-- <p>no</p> -->a<![if !IE]>b<![endif]>c <1 d<p title=it\'s>e</p><b',
    'abc <1 d\n\ne\n\nb',
  ],
  [
    'bold signs beside a letter',
    '<p><b>田中：</b>はい、<b>「紙」</b>です<p><b>Ana:</b>Yes<i><b>(so)</b></i>x, <b><a href="http://a.b/c">d</a></b>e',
    '**田中**：はい、**「紙**」です\n\n**Ana**:Yes(**so**)x, [d](http://a.b/c)e',
  ],
  [
    'a note’s number in brackets',
    '<p>So<sup><a href="#1"><span>[</span>1<span>]</span></a></sup> 5<sup>2</sup>',
    'So\\[1\\] 5²',
  ],
  [
    'raised figures, and a row of tildes',
    '<style>.c1{color:red}.c2{vertical-align:super}</style><p>30<span class="c1 c2">1</span> people, 10<span style="vertical-align:super">&minus;6</span>, the 1<sup>st</sup> left<sup>ii</sup><p>~~~<p><sup>2<p>30 more',
    '30¹ people, 10⁻⁶, the 1st leftⁱⁱ\n\n\\~~~\n\n²\n\n30 more',
  ],
  [
    'what a page hides',
    '<body style="visibility:hidden"><div hidden>a<div>b</div><br>c</div>d<p style="color:red; display: none">e<b>f<p>g<ul><li hidden>h<ul><li>i</ul><li>k<li hidden>l</ul>m<span class="hidden" title="a hidden b">n</span><i hidden="until-found"/>o',
    'd\n\ng\n\n- k\n\nmno',
  ],
  [
    'what its own styles hide, unless they show it elsewhere',
    `<style><!-- /* .d{display:none} */\n .a, .b:hover { color:red; display: none }
      @media screen { .c{visibility:hidden} } @media print{.d{display:none} .a{display:block}}
      @media (max-width:9em){.e{display:none}} .f{display:none} .on .f{display:block} .g{display:none} p:hover > .g{display:block}
      b{color:red;.x{display:none}} .i::before{content:"{"}</style>
      <p>1<span class="x a">2</span><span class=b>3</span><span class=c>4</span><span class=d>5</span><span class=e>6</span><span class=f>7</span><i class=g>0</i><b class=a style="display:inline">8</b>
      <dialog>9</dialog><video>10</video>`,
    '13567**8**',
  ],
  [
    'the tab that was open',
    '<style>.tab{display:none}.tab.on{display:block}p.tab.on.old{display:none}</style><p class=tab>1<p class="on tab">2<p class="tab on old">3',
    '2',
  ],
  [
    'what it hides within something else, as menus and tabs',
    `<style>nav ul ul,.tabs>.tab{display:none}.tabs>.on{display:block}.menu > i.x{visibility:hidden}</style><nav><ul><li>1<ul><li>2</ul></ul></nav>
      <div class=tabs><p class="tab on">3<p class=tab>4</div><p class=tab>5<p class=menu>6<i class=x>7</i><p><i class=x>8`,
    '- 1\n\n3\n\n5\n\n6\n\n8',
  ],
  [
    'what it shows in a computer’s window alone, and in a telephone’s',
    `<style>.none{display:none!important}.btn{display:block}@media (min-width: 48em){.md\\:block{display:block!important}.md\\:none{display:none}}
      @media only screen and (max-width:600px){p{display:none}}</style><p class="none md:block">1<p class="btn md:none">2<p class="btn none">3`,
    '1',
  ],
  [
    'what appears when one scrolls there, a formula beside its picture, and a page’s own elements',
    '<style>.elementor-invisible{visibility:hidden}</style><p class="a elementor-invisible">a<p><span class="mwe-math-mathml-inline" style="display: none;"><math><msup><mi>b</mi><mn>2</mn></msup></math></span><img class="mwe-math-fallback-image-inline" alt="{\\displaystyle b^{2}}"><nobr aria-hidden="true"><i>c</i>2</nobr><span class="MJX_Assistive_MathML" style="clip:rect(1px,1px,1px,1px)"><math><mi>c</mi></math></span><x-card><template shadowrootmode="open"><p>c</template></x-card><template>d</template>',
    'a\n\nb²c\n\nc',
  ],
  [
    'a page that hides all until its scripts have run',
    '<style>.p{display:none}</style><div class=p>a',
    'a',
  ],
  [
    'signs of fonts that draw them for letters',
    `Login <font face="Wingdings, serif">\uf0e0</font> <span style='font-family:Wingdings'>à</span> à, <span style="font-family:Symbol">a &#179;</span> 5 <i style="font-family:'Segoe UI Symbol'">Yes</i>`,
    'Login → → à, α ≥ 5 _Yes_',
  ],
  [
    'what was ticked and typed, and how a name is read',
    '<input type=checkbox>Menu<form><input type=radio checked> Yes <input type=checkbox> No <input value="Ana &amp; Bo"><input type=hidden value=x></form><p><ruby>田中<rp>（</rp><rt>たなか</rt><rp>）</rp></ruby>',
    'Menu\n\n☒ Yes ☐ No Ana & Bo\n\n田中(たなか)',
  ],
  [
    'boxes that a page draws itself',
    '<div role=radio aria-checked=true></div><span>Yes</span><p><i class="checkbox checkbox-off"></i> No<p>Price <i role=radio aria-checked=false></i><i role=radio aria-checked=true></i><p>Speed',
    '☒ Yes\n\n☐ No\n\nPrice ☐ ☒\n\nSpeed',
  ],
  [
    'formulas say the same figures on one line',
    '<math><semantics><mrow><msup><mn>10</mn><mrow><mo>−</mo><mn>6</mn></mrow></msup><mo>·</mo><mfrac><mn>1</mn><mn>2</mn></mfrac></mrow><annotation>10^6</annotation></semantics></math> and 5',
    '10⁻⁶·1/2 and 5',
  ],
  [
    'brackets that a formula draws as lines, and powers that are no figures',
    '<math><mfrac><mrow><mi>a</mi><mo>+</mo><mi>b</mi></mrow><mrow><mn>2</mn><mi>n</mi></mrow></mfrac></math>, <math><mn>2</mn><mfrac><mn>1</mn><mn>2</mn></mfrac><mi>x</mi></math>, <math><msqrt><mi>p</mi><mo>−</mo><mi>q</mi></msqrt></math>, <math><msup><mn>2</mn><mrow><mi>n</mi><mo>+</mo><mn>1</mn></mrow></msup><p>on',
    '(a+b)/(2n), 2 1/2 x, √(p−q), 2^(n+1)\n\non',
  ],
  [
    'what stands in the middle is no part of the words around it',
    '<center>a</center>b<pre>c<br>d<div>e</div><div>f</div></pre><img alt=g><img alt=h>',
    'a\n\nb\n\n```\nc\nd\ne\nf\n```\n\n_g_ _h_',
  ],
  ['what somebody said', '<html lang=de-AT><q>Ja</q>', '„Ja“'],
  ['text that never ends', '<pre>kept', '```\nkept\n```'],
])('%s', (_, html, markdown) => {
  // The whole string is compared, so the space between blocks counts too: one line break between
  // items of the same top-level list, an empty line elsewhere, and nothing before the first block
  // or after the last. In `<blockquote>One<br>Two<hr>Three</blockquote>`, the `hr` first flushes
  // the two lines as `> One` and `> Two`, then adds `---` as a block without the sign of the
  // quote, and the end tag flushes `> Three`; empty lines part these three blocks. A change to how
  // blocks are joined shows up in many cases at once. The first argument only fills the title.
  expect(htmlMarkdown(html)).toBe(markdown)
})

// Most pieces leave something open, so that each repetition could start a search through all the
// rest. `<script>` makes a page of 800,000 characters; looking for its end tag from every one
// would take about 40,000,000,000 steps. htmlTokens looks once, notes the pattern's source as
// missing and skips the search from then on; the source is the key because the pattern is built
// anew for each tag. After `<a title="x" ` the first tag runs to the end of the page without a
// `>`, and later ones give up at once. Other pieces pile up open marks, tables, formulas or style
// rules.
test.each([
  '<script>',
  '<!--',
  '<a title="x" ',
  '<b><i>',
  '<p><b>',
  '</i><b> ',
  "<a b='",
  '<table><td>',
  '<i hidden><b></u>',
  '<math><mfrac>',
  '.a{ ',
  '<style>',
  '<style>.a{ ',
  '<style>.a.b{display:none}</style><p class="a b">',
  '<style>.a .b{display:none}</style><b class=b>',
  '<style>@media x{ } /* ',
])('a page of 100,000 × %s takes no longer than it is long', async (piece) => {
  // Only the time is checked here, not the Markdown. The limit is the same for every piece
  // although the pages run from 400,000 to 4,800,000 characters, so a longer piece leaves less
  // room under it. A page that gives no text is read twice, as htmlMarkdown then tries again
  // without the hiding styles, and both readings count. Work that grows with the square of the
  // length is what this catches: a step that looks back over everything collected so far, or ahead
  // to the end of the page, passes the small cases above and fails here.
  expect(await cpuTime(() => htmlMarkdown(piece.repeat(100_000)))).toBeLessThan(LONG_MS)
})
