import { pathToFileURL } from 'node:url'
import { readFile } from '../../../../system/read-file'
import { findHigherMarks } from './higher-marks'
import { findLostLetters } from './lost-letters'
import { TEX_LETTERS } from './tex-letters'
import { UNTOLD } from './unreadable'

/** Longer paths are pictures, and pages with more of them maps. */
const LONGEST_PATH = 2000
const MOST_PATHS = 5000

/** What the library does wrong with text, and how it is right. It has no option for any of it. */
const MENDED: [asItStands: string, right: string][] = [
  /** It copies a page's text in many small parts, which takes longer than reading some. */
  ['TEXT_CHUNK_BATCH_SIZE = 10;', 'TEXT_CHUNK_BATCH_SIZE = 100;'],
  /**
   * Its rule for signs that take no room: one accent in a sign of several letters makes all of it such a sign,
   * and most words of Hindi come apart; and the hyphen that some fonts call a soft one is dropped: 24-41 would
   * be 24 41.
   */
  [
    String.raw`"^(\\s)|(\\p{Mn})|(\\p{Cf})$"`,
    String.raw`"^(?:(\\s)|(\\p{Mn})|(?!\\u00ad)(\\p{Cf}))$"`,
  ],
  /**
   * It gives a blank for each gap, too, and drops those at the ends of lines. Here a gap is a form feed, a vertical
   * tab where it is narrower than most blanks or one of two wide blanks where it is wider, and a line's end knows
   * whether a blank was drawn there.
   */
  [
    'function pushWhitespace({',
    `let isDrawn = true, endsInBlank = false, isBehindBlank = false, blanks = [];
    // Those of a line may be drawn before its words, which have a font of their own.
    const isBlankBetween = () => {
      const [here, before] = [getCurrentTextTransform(), textContentItem.prevTransform];
      if (!(here[0] > 0) || here[1] || !before) return shouldAddWhitepsace();
      const least = before[4] - here[0] / 10;
      return blanks.some(([x, y]) => y === here[5] && x > least && x < here[4]);
    };
    function pushWhitespace({`,
  ],
  [
    'function compareWithLastPosition(glyphWidth) {',
    'function compareWithLastPosition(glyphWidth) { isDrawn = isBlankBetween(); endsInBlank = isBehindBlank; isBehindBlank = false;',
  ],
  /** The next line may begin with one, too, or a page's footer behind its last line. */
  [
    'saveLastChar(" ");',
    `saveLastChar(" ");
          if (blanks[0]?.[1] !== blank[5]) blanks = [];
          blanks.push(blank.slice(4));
          const isOnLine = (at, { [at]: end } = textContentItem.prevTransform ?? blank) =>
            Math.abs(blank[at] - end) < Math.hypot(blank[2], blank[3]) / 2;
          isBehindBlank ||= isOnLine(blank[1] ? 4 : 5);`,
  ],
  ['str: " ",', String.raw`str: isDrawn ? " " : "\f", isDrawn,`],
  /** It counts a gap in parts of the text's size where a program, as those of macOS and Firefox, sets that apart. */
  [
    'intersector?.addExtraChar(" ");\n      textContent.items.push({',
    `intersector?.addExtraChar(" ");
      width *= textContentItem.textAdvanceScale || 1;
      height *= textContentItem.textAdvanceScale || 1;
      textContent.items.push({`,
  ],
  [
    'textContentItem.str.push(" ");',
    String.raw`textContentItem.str.push(isDrawn ? " " : width > 4.4 * textContentItem.spaceInFlowMin ? "\u2003" : width > 3.2 * textContentItem.spaceInFlowMin ? "\t" : width < 2 * textContentItem.spaceInFlowMin ? "\v" : "\f");`,
  ],
  ['textContentItem.hasEOL = true;', 'textContentItem.hasEOL = endsInBlank ? "blank" : true;'],
  ['hasEOL: true', 'hasEOL: endsInBlank ? "blank" : true'],
  [
    'flushTextContentItem();\n      enqueueChunk();',
    `flushTextContentItem();
      const last = prevRefs ? null : textContent.items.findLast((item) => "str" in item);
      // Where no pieces are told, a paragraph may end there, too.
      const isKnown = isBehindBlank || preprocessor.isTagged;
      if (last && !last.hasEOL && isKnown) last.hasEOL = isBehindBlank ? "blank" : true;
      enqueueChunk();`,
  ],
  /**
   * It doesn't tell where a piece of text begins. Office programs and browsers draw the hyphen that parts a word
   * as a piece of its own, and a typed one with its word: the first becomes a soft hyphen. But no
   * program parts Vietnamese.
   */
  [
    'case OPS.beginText:\n            textState.textMatrix = IDENTITY_MATRIX.slice();',
    `case OPS.beginText:
            textContentItem.isFirst = true;
            // Each cell of a printed sheet is one, however close they stand.
            if (/C\\0?a\\0?l\\0?c$/.test(xref.trailer.get("Info")?.get?.("Creator"))) flushTextContentItem();
            textState.textMatrix = IDENTITY_MATRIX.slice();`,
  ],
  [
    'originalCharCode\n        } = glyph;',
    String.raw`originalCharCode
        } = glyph;
        const isOwnHyphen = textContentItem.isFirst && /^[-‐]$/.test(glyph.unicode) && /[\p{Script=Latin}\p{Script=Greek}\p{Script=Cyrillic}ʼ]$/u.test(textContentItem.letter) && !/[ạ-ỹ]/.test(textContentItem.letter);
        textContentItem.isFirst = false;
        if (!category.isWhitespace) textContentItem.letter = glyph.unicode;`,
  ],
  [
    'const glyphUnicode = glyph.unicode;',
    String.raw`const glyphUnicode = isOwnHyphen ? "\u00ad" : isPart ? "\ufffd" : isVowel ? "\u0e32" : glyph.unicode;`,
  ],
  /**
   * LibreOffice draws "ำ" as two signs and calls the wide one, or all of "า", a line feed, a tab or the like. Within a
   * part that stands for a text it is no blank. Ghostscript leaves these parts out: there, none that wide is one, as
   * it is in web pages that wkhtmltopdf printed.
   */
  [
    'if (!keepWhiteSpace && category.isWhitespace) {',
    String.raw`const isBlank = glyph.unicode <= "\r" && /^[\t-\r]$/.test(glyph.unicode);
        const isPart = isBlank && preprocessor.hasText;
        const isVowel = isBlank && !isPart && glyph.width > 380 && /[\u0e01-\u0e4e]/.test(textContentItem.letter) && !/Q\0?t/.test(xref.trailer.get("Info")?.get?.("Producer"));
        if (!keepWhiteSpace && category.isWhitespace && !isPart && !isVowel) {
          const blank = getCurrentTextTransform();`,
  ],
  ['type: "endMarkedContent"', 'type: ((preprocessor.hasText = false), "endMarkedContent")'],
  /** Whoever asks for a page's letters as they are gets each word on its own, too, with its place. */
  ['SPACE_IN_FLOW_MAX_FACTOR = 0.6', 'SPACE_IN_FLOW_MAX_FACTOR = disableNormalization ? 0 : 0.6'],
  /**
   * It doesn't know what a page shows of itself: browsers draw some signs of the next page's first line below the
   * last one, and wkhtmltopdf a row that a page's end cuts on both pages.
   */
  [
    'currentTextState ||= textState.clone();',
    `currentTextState ||= textState.clone();
        if (operation.fn >= OPS.moveTo && operation.fn <= OPS.rectangle) {
          const [, turned, , scale, , top] = textState.ctm;
          const args = operation.args ?? [];
          const ys = operation.fn === OPS.rectangle ? [args[1], args[1] + args[3]] : args.filter((_, at) => at % 2);
          const [from, to] = preprocessor.outline ?? [Infinity, -Infinity];
          const places = ys.map((y) => (turned ? NaN : y * scale + top));
          preprocessor.outline = [Math.min(from, ...places), Math.max(to, ...places)];
        } else if (operation.fn === OPS.clip || operation.fn === OPS.eoClip) textState.shown = preprocessor.outline ?? textState.shown;
        else if (operation.fn <= OPS.endPath && operation.fn >= OPS.stroke) preprocessor.outline = undefined;
        else if (operation.fn === OPS.beginText) preprocessor.block = (preprocessor.block ?? 0) + 1;`,
  ],
  /** Nor what is drawn beside the text: the lines around a table's cells come behind it. */
  [
    'args = operation.args;\n        switch (fn | 0) {\n          case OPS.setFont:',
    `args = operation.args;
        if (fn >= OPS.moveTo && fn <= OPS.rectangle) {
          preprocessor.path ??= [];
          if (preprocessor.path.length < ${LONGEST_PATH}) preprocessor.path.push([fn - OPS.moveTo, ...args]);
        } else if (fn >= OPS.stroke && fn <= OPS.endPath) {
          if (fn !== OPS.endPath && preprocessor.path) {
            preprocessor.paths ??= [];
            if (preprocessor.paths.length < ${MOST_PATHS})
              preprocessor.paths.push({ steps: preprocessor.path, matrix: textState.ctm, isStroked: fn < OPS.fill || fn > OPS.eoFill, isFilled: fn >= OPS.fill, piece: preprocessor.piece });
          }
          preprocessor.path = null;
        } else if (fn === OPS.beginMarkedContentProps) {
          preprocessor.piece = args[1] instanceof Dict ? args[1].get("MCID") : undefined;
          preprocessor.isTagged ||= preprocessor.piece !== undefined;
        }
        switch (fn | 0) {
          case OPS.setFont:`,
  ],
  [
    'enqueueChunk();\n      resolve();',
    'if (preprocessor.paths) textContent.items.push({ type: "drawn", paths: preprocessor.paths }); enqueueChunk(); resolve();',
  ],
  /** It knows no letters that have only TeX's number; a font of signs has other ones. */
  [
    'const glyphsUnicodeMap = getGlyphsUnicode();\n    for (const charcode in encoding) {',
    `const glyphsUnicodeMap = getGlyphsUnicode();
    const isNumbered = (code) => differences[code] === "a" + code;
    const ofTex = ${JSON.stringify(TEX_LETTERS)};
    const has = (...codes) => codes.some(isNumbered);
    const isOld = has(11, 12) || (has(13, 14, 15) && !has(16, 17, 18, 27, 28, 29));
    const texLetters = !has(97, 101, 105, 110, 111) ? ofTex.signs : isOld ? ofTex.old : ofTex.all;
    for (const charcode in encoding) {
      if (isNumbered(charcode) && texLetters[charcode]) {
        toUnicode[charcode] = texLetters[charcode];
        continue;
      }`,
  ],
  /** Nor does it know that browsers name a letter by its number in a font of their own: "g5B66" is no 学. */
  [
    'case "g":\n          if (glyphName.length === 5) {',
    `case "g":
          if (/^g(?!00)[\\dA-F]{4}$/.test(glyphName)) {
            toUnicode[charcode] = "\\ufffd";
            continue;
          }
          if (glyphName.length === 5) {`,
  ],
  /** It always says where a part of the page begins and ends … */
  ['if (includeMarkedContent) {', 'if (includeMarkedContent !== undefined) {'],
  /** … and whoever asks for that is told of each sign where it is drawn. */
  [
    'if (category.isInvisibleFormatMark) {',
    `let isHidden = false;
        if (textState.shown) {
          const { ctm, textMatrix, fontSize } = textState;
          const bottom = ctm[1] * textMatrix[4] + ctm[3] * textMatrix[5] + ctm[5];
          const within = bottom + 0.2 * ctm[3] * textMatrix[3] * fontSize;
          isHidden = within < textState.shown[0] || within > textState.shown[1];
        }
        if ((isHidden || (includeMarkedContent && !keepWhiteSpace)) && !font.vertical) {
          const from = getCurrentTextTransform();
          textState.translateTextMatrix(glyph.width * scale * textState.textHScale, 0);
          const end = getCurrentTextTransform();
          if (!isHidden) textContent.items.push({ sign: glyph.unicode, from, end: [end[4], end[5]], block: preprocessor.block });
          const spacing = baseCharSpacing + (i + 1 === ii ? extraSpacing : 0) + (originalCharCode === 0x20 ? textState.wordSpacing : 0);
          textState.translateTextMatrix(spacing * textState.textHScale, 0);
          continue;
        }
        if (category.isInvisibleFormatMark) {`,
  ],
  /** And what a part of the page stands for, where its signs don't say. */
  [
    'type: "beginMarkedContentProps",',
    `type: "beginMarkedContentProps",
                actual: (() => {
                  const about = args[1] instanceof Name ? resources.get("Properties")?.get?.(args[1].name) : args[1];
                  const text = about instanceof Dict ? about.get("ActualText") : null;
                  preprocessor.hasText = typeof text === "string" && text !== "";
                  return typeof text === "string" ? stringToPDFString(text) : null;
                })(),`,
  ],
  /**
   * Its tree of a page's paragraphs and tables takes it as long as the text, and doesn't tell which parts of two pages
   * are one. Before the text now come the elements of its pieces, each with the one that it stands in.
   */
  [
    'async extractTextContent({\n    handler,',
    `async tellElements(sink) {
    const root = await this.pdfManager.ensureCatalog("structTreeRoot");
    const owners = root?.parentTree?.get(this.pageDict.get("StructParents"));
    if (!Array.isArray(owners)) return;
    const elements = {};
    const nameOf = (dict, depth) => {
      const role = dict instanceof Dict && depth < 50 ? dict.get("S")?.name : undefined;
      if (!role || !dict.objId) return null;
      if (!elements[dict.objId]) {
        const element = (elements[dict.objId] = { role: root.roleMap.get(role) ?? role, within: null });
        element.within = nameOf(dict.get("P"), depth + 1);
        for (const each of [dict.get("A")].flat()) {
          const about = this.xref.fetchIfRef(each);
          if (!(about instanceof Dict)) continue;
          element.columns ??= about.get("ColSpan");
          element.rows ??= about.get("RowSpan");
          element.isBox ||= /^(?:cb|rb)$/.test(about.get("Role")?.name);
          element.isTicked ||= (about.get("checked") ?? about.get("Checked"))?.name === "on";
        }
        // Empty ones have no text that would tell of them.
        if (element.role === "TR")
          element.cells = [dict.get("K")].flat().map((kid) => nameOf(this.xref.fetchIfRef(kid), depth)).filter(Boolean);
      }
      return dict.objId;
    };
    const told = owners.map((owner) => nameOf(this.xref.fetchIfRef(owner), 0));
    // What began on the page before tells, too, whether a block is one text.
    const kidsOf = (dict, most) => (dict instanceof Dict ? [dict.get("K")].flat().slice(0, most).map((kid) => this.xref.fetchIfRef(kid)) : []);
    for (const [id, { role }] of Object.entries(elements))
      if (/^(?:Div|NonStruct)$/.test(role))
        for (const kid of kidsOf(this.xref.fetch(Ref.fromString(id)), 9)) for (const each of [kid, ...kidsOf(kid, 1)]) nameOf(each, 0);
    sink.enqueue({ items: [{ type: "elements", owners: told, elements }], styles: {}, lang: null }, 1);
  }
  async extractTextContent({
    handler,`,
  ],
  [
    'const resources = await this.#getMergedResources(contentStream.dict, RESOURCES_KEYS_TEXT_CONTENT);',
    `const resources = await this.#getMergedResources(contentStream.dict, RESOURCES_KEYS_TEXT_CONTENT);
    await this.tellElements(sink).catch((problem) => warn(String(problem)));`,
  ],
  /**
   * WeasyPrint shifts the names of its letters by one where they are read from the right, and leaves out some vowels of
   * Indic: its fonts still know them. Those of joined letters are lost then.
   */
  [
    'systemFontInfo\n    };\n    if (composite) {',
    `systemFontInfo
    };
    if (composite) {
      properties.hasOwnNames = /WeasyPrint/.test(this.xref.trailer.get("Info")?.get?.("Producer"));`,
  ],
  [
    'const isTrueType = !tables["CFF "];',
    `const named = properties.toUnicode?._map;
    if (properties.hasOwnNames && named && tables.cmap) {
      const own = new Map();
      for (const { charCode, glyphId } of readCmapTable(tables.cmap, font, false, true).mappings)
        own.set(glyphId, [...(own.get(glyphId) ?? []), String.fromCodePoint(charCode)]);
      const wrong = [...own].filter(([glyph, letters]) => named[glyph] && !letters.includes(named[glyph]));
      const areShifted = wrong.length > own.size / 5;
      const { data } = tables.maxp;
      for (let glyph = 1; glyph < (data[4] << 8) + data[5]; glyph++)
        if (!own.has(glyph) && (areShifted || !named[glyph])) named[glyph] = "\\ufffd";
      for (const [glyph, letters] of own)
        if (!letters.some((letter) => letter === named[glyph] || letter.normalize("NFKC") === named[glyph])) named[glyph] = letters[0];
    }
    const isTrueType = !tables["CFF "];`,
  ],
  /**
   * Where a font of numbered letters has no table of what they are, their numbers are none of letters either: its own
   * names may tell.
   */
  [
    'const numGlyphs = numGlyphsFromCFF ?? font.getUint16();',
    `const numGlyphs = numGlyphsFromCFF ?? font.getUint16();
    if (properties.composite && !properties.hasIncludedToUnicodeMap && !properties.cidToGidMap?.length && properties.toUnicode instanceof IdentityToUnicodeMap) {
      const own = new Array(numGlyphs).fill("\\ufffd");
      for (const { charCode, glyphId } of tables.cmap ? readCmapTable(tables.cmap, font, false, true).mappings : [])
        own[glyphId] = String.fromCodePoint(charCode);
      properties.toUnicode = new ToUnicodeMap(own);
    }`,
  ],
  /**
   * A letter that such a table leaves out comes as its number in the font, as if that were a letter's: "ผู้ป่วย" would be
   * "ผู้ป2วย".
   */
  [
    'let unicode = this.toUnicode.get(charcode) || charcode;\n    if (typeof unicode === "number") {\n      unicode = String.fromCharCode(unicode);',
    `const isUntold = this.composite && charcode > 0 && this.toUnicode instanceof ToUnicodeMap;
    let unicode = this.toUnicode.get(charcode) || (isUntold ? ${UNTOLD} + charcode : charcode);
    if (typeof unicode === "number") {
      unicode = String.fromCodePoint(unicode);`,
  ],
  /** Ghostscript lost some letters that fonts told of: whoever puts them right needs what they look like. */
  [
    'return new Font(fontName.name, fontFile, newProperties, this.options);',
    `const made = new Font(fontName.name, fontFile, newProperties, this.options);
    if (composite && made.data && !newProperties.hasIncludedToUnicodeMap && made.toUnicode instanceof IdentityToUnicodeMap && !newProperties.cidToGidMap?.length)
      made.toUnicode = new ToUnicodeMap(new Array(0x10000).fill("\\ufffd"));
    if ((made.data || made.isType3Font) && /Ghostscript/.test(this.xref.trailer.get("Info")?.get?.("Producer")))
      await pdfjsWorker
        .findLostLetters(made, newProperties, this.xref, (data) => FontRendererFactory.create({ data }, false))
        .catch((problem) => warn(String(problem)));
    if (made.data) pdfjsWorker.findHigherMarks(made);
    return made;`,
  ],
  [
    'vertical: font.vertical\n        };',
    'vertical: font.vertical,\n          isSeen: font.isSeen\n        };',
  ],
  /** It tells the font of each text, but not whether that is bold: TeX's fonts say so in their own way. */
  [
    'textContentItem.fontName = loadedName;',
    'textContentItem.fontName = loadedName; textContentItem.isBold = /bold|black|heavy|medium|demi|(?:cm|sf|ec)bx/i.test(font.name);',
  ],
  ['fontName: textChunk.fontName', 'fontName: textChunk.fontName, isBold: textChunk.isBold'],
]

/**
 * Loads the half of the library that reads files, put right; it then looks for no other. One that was written anew
 * in these places is taken as it is: then some text comes in less well, and a test says so.
 */
export async function loadMendedLibrary(path: string): Promise<void> {
  if ('pdfjsWorker' in globalThis) return
  const code = mended(await readFile(path, 'utf8'))
  if (code === null) return
  const whole = code
    // Both mean the file beside it.
    .replaceAll('import.meta.url', JSON.stringify(pathToFileURL(path).href))
    .replace(/^\/\/# sourceMappingURL=.*/m, '')
  await import(`data:text/javascript;base64,${Buffer.from(whole).toString('base64')}`)
  const { pdfjsWorker } = globalThis as { pdfjsWorker?: object }
  Object.assign(pdfjsWorker ?? {}, { findHigherMarks, findLostLetters })
}

/** Null where a place isn't found. */
export function mended(code: string): string | null {
  let right = code
  for (const [asItStands, instead] of MENDED) {
    if (!right.includes(asItStands)) return null
    right = right.replaceAll(asItStands, () => instead)
  }
  return right
}
