/*
 * Converts the text of shapes between DrawingML and the binary format, from the body and its list
 * styles down to paragraphs, runs, fields, breaks and equations. Most levels are declarative
 * records, built from the innermost outwards because each constant uses those above it. Runs and
 * fields need code of their own, as their letters are a child element in files but an attribute in
 * the record. Equations are handed to the converters that the encoding or decoding state carries,
 * and are not written if there is none.
 */
import {
  TextParagraphChild as C,
  TextParagraphAttribute as P,
  PARRUN_TYPE_BR,
  PARRUN_TYPE_FLD,
  PARRUN_TYPE_MATH,
  PARRUN_TYPE_RUN,
  ParagraphChild,
  RunAttribute as R,
  RunChild,
  SpacingKind,
  TextAlign,
  TextCapitals,
  TextFontAlign,
  TextStrike,
  TextTab,
  TextUnderline,
} from '#pravik/common/base/codes/binary/presentationBinary.ts';
import * as bullets from '#pravik/common/base/codes/bullets.ts';
import {
  BULLET_TYPE_BULLET_AUTONUM,
  BULLET_TYPE_BULLET_BLIP,
  BULLET_TYPE_BULLET_CHAR,
  BULLET_TYPE_BULLET_NONE,
  BULLET_TYPE_COLOR_CLR,
  BULLET_TYPE_COLOR_CLRTX,
  BULLET_TYPE_SIZE_PCT,
  BULLET_TYPE_SIZE_PTS,
  BULLET_TYPE_SIZE_TX,
  BULLET_TYPE_TYPEFACE_BUFONT,
  BULLET_TYPE_TYPEFACE_TX,
} from '#pravik/common/base/codes/bullets.ts';
import { closeItem, items } from '#pravik/common/base/memory/itemFraming.ts';
import { g_nodeAttributeEnd, g_nodeAttributeStart } from '#pravik/common/format/base/ppty.ts';
import { type Field, group, List, placeOf, wrapped } from '../binary/List.ts';
import { array, Record, type RecordAttribute, readAttributeBlock } from '../binary/Record.ts';
import type { Body } from '../binary/state.ts';
import { choice, long, onOff, pointHundredths, text } from '../xml/scalars.ts';
import { XmlElement } from '../xml/XmlElement.ts';
import { bodyProperties } from './bodyProperties.ts';
import { color, coloredElement } from './colors.ts';
import { effects } from './effects.ts';
import { blip, fill } from './fills.ts';
import { line } from './lines.ts';
import { hyperlink } from './nonVisual.ts';
import { typeface } from './typeface.ts';
import { emu, percentage } from './units.ts';

// Text as shapes of slides and sheets have it, with formatting of its own kind.

const nothing = new Record(null);

/**
 * Used for the properties of a run, for the defaults of a paragraph and for the mark at its end,
 * so a change here reaches all three.
 */
export const textRunProperties = new Record(
  [
    [R.Kumimoji, 'kumimoji', onOff],
    [R.Lang, 'lang', text],
    [R.AltLang, 'altLang', text],
    [R.Size, 'sz', long],
    [R.Bold, 'b', onOff],
    [R.Italic, 'i', onOff],
    [R.Underline, 'u', choice(TextUnderline)],
    [R.Strike, 'strike', choice(TextStrike)],
    [R.Kern, 'kern', long],
    [R.Cap, 'cap', choice(TextCapitals)],
    [R.Spacing, 'spc', pointHundredths],
    [R.NormalizeH, 'normalizeH', onOff],
    [R.Baseline, 'baseline', percentage],
    [R.NoProof, 'noProof', onOff],
  ],
  [
    line(RunChild.Line),
    fill(RunChild.Fill),
    effects(RunChild.Effects),
    coloredElement('a:highlight', RunChild.Highlight),
    group('a:uLnTx', RunChild.UnderlineLineOfText, nothing),
    line(RunChild.UnderlineLine, 'a:uLn'),
    group('a:uFillTx', RunChild.UnderlineFillOfText, nothing),
    group('a:uFill', RunChild.UnderlineFill, new Record(null, [fill(0)])),
    group('a:latin', RunChild.Latin, typeface),
    group('a:ea', RunChild.EastAsian, typeface),
    group('a:cs', RunChild.Complex, typeface),
    group('a:sym', RunChild.Symbol, typeface),
    group('a:hlinkClick', RunChild.HlinkClick, hyperlink),
    group('a:hlinkMouseOver', RunChild.HlinkHover, hyperlink),
    group('a:rtl', RunChild.Rtl, new Record([[0, 'val', onOff]])),
  ],
);

/**
 * The item code inside tells the two units apart: a share goes through the percentage conversion,
 * while points keep the number that the file has.
 */
const spacing = (name: string, type: number): Field =>
  group(
    name,
    type,
    new List(items, [
      group('a:spcPct', SpacingKind.percent, new Record([[0, 'val', percentage]])),
      group('a:spcPts', SpacingKind.points, new Record([[0, 'val', long]])),
    ]),
  );

/** The schemes of automatic numbers by the names of files: those of the codes with a small first letter. */
const schemes = choice(
  Object.fromEntries(
    Object.entries(bullets).flatMap(([name, number]) => {
      // The module exports many other constants, and the pattern picks out the numbering schemes.
      // A name that ends in `_ArabicPeriod` would give `arabicPeriod`.
      const scheme = /^numbering_presentationnumfrmt_(\w+)$/.exec(name)?.[1];
      // Codes from 100 on get no name in files. An empty list makes `flatMap` drop the entry.
      return scheme && number < 100 ? [[scheme[0]!.toLowerCase() + scheme.slice(1), number]] : [];
    }),
  ),
);

/**
 * For elements whose mere presence is the message, such as `a:buNone`; the item code says it all.
 */
const empty = new Record([]);
/**
 * Colour, size, typeface and kind of a bullet are four separate choices. Each is a list whose item
 * code names the alternative taken, and each sits in an item of its own in the paragraph
 * properties.
 */
const bulletColor = new List(items, [
  group('a:buClrTx', BULLET_TYPE_COLOR_CLRTX, empty),
  group('a:buClr', BULLET_TYPE_COLOR_CLR, new Record(null, [color(0)])),
]);
const bulletSize = new List(items, [
  group('a:buSzTx', BULLET_TYPE_SIZE_TX, empty),
  group('a:buSzPct', BULLET_TYPE_SIZE_PCT, new Record([[0, 'val', percentage]])),
  group('a:buSzPts', BULLET_TYPE_SIZE_PTS, new Record([[0, 'val', long]])),
]);
const bulletTypeface = new List(items, [
  group('a:buFontTx', BULLET_TYPE_TYPEFACE_TX, empty),
  group('a:buFont', BULLET_TYPE_TYPEFACE_BUFONT, typeface),
]);
const bullet = new List(items, [
  group('a:buNone', BULLET_TYPE_BULLET_NONE, empty),
  group(
    'a:buAutoNum',
    BULLET_TYPE_BULLET_AUTONUM,
    new Record([
      [0, 'type', schemes],
      [1, 'startAt', long],
    ]),
  ),
  group('a:buChar', BULLET_TYPE_BULLET_CHAR, new Record([[0, 'char', text]])),
  group('a:buBlip', BULLET_TYPE_BULLET_BLIP, new Record(null, [group('a:blip', 0, blip)])),
]);

const tabStop = new Record([
  [0, 'pos', emu],
  [1, 'algn', choice(TextTab)],
]);
/**
 * Written for the `a:tab` elements inside `a:tabLst`. The paragraph properties below spread this
 * field and override the element that it answers to and how it decodes.
 */
const tabStops = array(C.Tabs, new List(items, [group('a:tab', 0, tabStop)], true));

/** Files refuse texts that stand out of their frame. */
const margin: typeof emu = { ...emu, decode: (value) => String(Math.max(0, value)) };

/** How a paragraph stands, or those of a level of lists. */
export const textParagraphProperties = new Record(
  [
    [P.MarginLeft, 'marL', margin],
    [P.MarginRight, 'marR', margin],
    [P.Level, 'lvl', long],
    [P.Indent, 'indent', emu],
    [P.Align, 'algn', choice(TextAlign)],
    [P.DefaultTab, 'defTabSz', emu],
    [P.Rtl, 'rtl', onOff],
    [P.EastAsianLineBreak, 'eaLnBrk', onOff],
    [P.FontAlign, 'fontAlgn', choice(TextFontAlign)],
    [P.LatinLineBreak, 'latinLnBrk', onOff],
    [P.HangingPunctuation, 'hangingPunct', onOff],
  ],
  [
    spacing('a:lnSpc', C.LineSpacing),
    spacing('a:spcBef', C.SpaceBefore),
    spacing('a:spcAft', C.SpaceAfter),
    wrapped(C.BulletColor, bulletColor),
    wrapped(C.BulletSize, bulletSize),
    wrapped(C.BulletTypeface, bulletTypeface),
    wrapped(C.Bullet, bullet),
    {
      ...tabStops,
      elements: ['a:tabLst'],
      // The stops are decoded straight into the element given, so their `a:tabLst` has to be made
      // first. It is there even if the item holds no stops.
      decode: (input, item, length, into) => tabStops.decode(input, item, length, into.add(new XmlElement('a:tabLst'))),
    },
    group('a:defRPr', C.DefaultRun, textRunProperties),
  ],
);

/**
 * Shared by runs, fields and line breaks, so the item numbers 0 and 1 mean the same in all three.
 */
const runFields: readonly Field[] = [
  group('a:rPr', 0, textRunProperties),
  group('a:pPr', 1, textParagraphProperties),
  placeOf('a:t'),
];

/** A run or a field, whose text is an attribute of the record. */
function lettered(textIndex: number, attributes: readonly RecordAttribute[]): Body {
  // `textIndex` must differ from the indexes in `attributes`: a run has its text at 0, a field has
  // id at 0, type at 1 and its text at 2.
  const children = new List(items, runFields);
  return {
    encode(out, from) {
      const { memory } = out;
      memory.WriteByte(g_nodeAttributeStart);
      // The value type of each attribute is not consulted here or in decoding. Values pass as
      // strings, so only text attributes may be listed.
      for (const [index, name] of attributes) {
        const value = from.get(name);
        if (value === undefined) continue;
        memory.WriteByte(index);
        memory.WriteString2(value);
      }
      memory.WriteByte(textIndex);
      // The text is written even when `a:t` is missing, then as an empty string.
      memory.WriteString2(from.child('a:t')?.text ?? '');
      memory.WriteByte(g_nodeAttributeEnd);
      children.encode(out, from);
    },
    decode(input, length, into) {
      const { stream } = input;
      const end = stream.cur + length;
      const letters = new XmlElement('a:t');
      readAttributeBlock(stream, end, (index) => {
        const known = attributes.find((attribute) => attribute[0] === index);
        // An index that is neither listed nor that of the text is turned down before anything is
        // read from the stream.
        if (!known && index !== textIndex) return false;
        const value = stream.GetString2();
        if (known) into.set(known[1], value);
        else letters.text = value;
        return true;
      });
      // Added after the whole block, so a run gets its `a:t` even if the record had no text.
      into.add(letters);
      // The attribute block has moved the stream on, so the children get what is left up to the
      // end, not the full length.
      children.decode(input, end - stream.cur, into);
    },
  };
}

/** An equation is one of a document, behind its length. */
const equation: Field = {
  items: [PARRUN_TYPE_MATH],
  elements: ['a14:m'],
  encode(out, framing, from) {
    const whole = from.child('m:oMathPara');
    // The equation may stand in `m:oMathPara` or directly in `a14:m`. Decoding always builds the
    // paragraph around it, so a bare equation comes back wrapped.
    const found = (whole ?? from).child('m:oMath');
    // This must come before the item is opened, or a skipped equation would leave an unfinished
    // item in the output.
    if (!found || !out.equation) return;
    const mark = framing.open(out.memory, PARRUN_TYPE_MATH);
    // Holds the place of the equation's own length, which is closed apart from the item. Decoding
    // needs it to know where the equation ends and the alignment starts.
    out.memory.WriteLong(0);
    const start = out.memory.pos;
    out.equation.encode(out, found);
    closeItem(out.memory, start);
    const properties = whole?.child('m:oMathParaPr');
    if (properties) out.equationAlignment?.encode(out, properties);
    closeItem(out.memory, mark);
  },
  decode(input, _type, length, into) {
    const { stream } = input;
    const end = stream.cur + length;
    // The long is read first, and only then is the rest measured. If it claims 40 bytes and 16 are
    // left, 16 are used, so the equation cannot reach beyond its item.
    const own = Math.min(stream.GetLong(), end - stream.cur);
    const behind = stream.cur + own;
    const whole = into.add(new XmlElement('a14:m')).add(new XmlElement('m:oMathPara'));
    const found = new XmlElement('m:oMath');
    input.equation?.decode(input, own, found);
    // Puts the stream behind the equation however much of it was read, even if no equation
    // converter is there.
    stream.Seek2(behind);
    const properties = new XmlElement('m:oMathParaPr');
    input.equationAlignment?.decode(input, end - behind, properties);
    // The properties go before the equation, and only if something was decoded into them.
    if (properties.children.length > 0) whole.add(properties);
    whole.add(found);
  },
};

/**
 * In files these kinds stand directly in the paragraph; in the binary they share one array, where
 * the item code of each names its kind. A break has no letters, so it uses a plain record.
 */
const runs = array(
  ParagraphChild.Runs,
  new List(
    items,
    [
      group('a:r', PARRUN_TYPE_RUN, lettered(0, [])),
      group(
        'a:fld',
        PARRUN_TYPE_FLD,
        lettered(2, [
          [0, 'id', text],
          [1, 'type', text],
        ]),
      ),
      group('a:br', PARRUN_TYPE_BR, new Record([], runFields)),
      equation,
    ],
    true,
  ),
);

const paragraph = new Record(null, [
  group('a:pPr', ParagraphChild.Properties, textParagraphProperties),
  placeOf('a:r', 'a:fld', 'a:br', 'a14:m'),
  runs,
  group('a:endParaRPr', ParagraphChild.EndProperties, textRunProperties),
]);

/**
 * The remainder below turns positions into item numbers: `a:defPPr` at 0 becomes 9, `a:lvl1pPr` at
 * 1 becomes 0 and `a:lvl9pPr` at 9 becomes 8.
 */
const levelNames = ['a:defPPr', ...Array.from({ length: 9 }, (_, index) => `a:lvl${index + 1}pPr`)];
/** The formatting of each level; what holds outside of lists stands behind the nine. */
export const textListStyle = new Record(
  null,
  levelNames.map((name, index) => group(name, (index + 9) % 10, textParagraphProperties)),
);

/** The text of a shape, a cell or a part of a chart. */
export const textBody = new Record(null, [
  group('a:bodyPr', 0, bodyProperties),
  group('a:lstStyle', 1, textListStyle),
  placeOf('a:p'),
  array(2, new List(items, [group('a:p', 0, paragraph)], true)),
]);
