/*
 * Maps paragraph formatting to JSON and back in two forms: `paragraphProperties` for paragraphs of
 * documents and `drawingParagraphProperties` for those in drawings. Both begin with the rows in
 * `common` and differ in how they tell indents, spacing and tab stops: twips and 240ths of a line
 * in the first, EMU, hundredths of a point and parts of a line in the second. Row order matters
 * where one value explains another, as the line rule does for the line. Writing a list reference
 * also sends the list to the writer, and reading one asks the reader for a list of the new
 * document.
 */
import {
  align_Center,
  align_Distributed,
  align_Justify,
  align_Left,
  align_Right,
  c_oKweDropCap,
  c_oKweHAnchor,
  c_oKweVAnchor,
  c_oKweXAlign,
  c_oKweYAlign,
  linerule_AtLeast,
  linerule_Auto,
  linerule_Exact,
  tab_Bar,
  tab_Center,
  tab_Clear,
  tab_Decimal,
  tab_Left,
  tab_Right,
  wrap_Around,
  wrap_Auto,
  wrap_None,
} from '../../../common/base/codes/textFormatting.ts';
import { CFramePr } from '../../../common/formatting/paragraph/CFramePr.ts';
import { CParaInd } from '../../../common/formatting/paragraph/CParaInd.ts';
import { CParaBorders, CParaPr } from '../../../common/formatting/paragraph/CParaPr.ts';
import { CParaTab, CParaTabs } from '../../../common/formatting/paragraph/CParaTabs.ts';
import type { NumPr } from '../../../common/formatting/paragraph/NumPr.ts';
import { ParaSpacing } from '../../../common/formatting/paragraph/ParaSpacing.ts';
import {
  type Codec,
  emu,
  flag,
  later,
  listOf,
  node,
  number,
  objectOf,
  type Row,
  rowsOf,
  twips,
  words,
} from '../base/node.ts';
import { bulletNode } from '../drawings/bullets.ts';
import { borderNode, shadingNode, tabLeaders } from './looks.ts';
import { reviewInfo } from './reviews.ts';
import { textStyleId } from './styleIds.ts';
import { drawingTextProperties, unlessEmpty } from './textProperties.ts';

/**
 * Frames use the same three words for the rule of their height.
 */
const lineRules = words({ atLeast: linerule_AtLeast, auto: linerule_Auto, exact: linerule_Exact }) as Codec<number>;
/** Under the automatic rule a line counts in parts of a single one. */
const partsOfLine = 240;
/**
 * Anything but the string 'on' reads as false, the boolean true included.
 */
const onOff: Codec<boolean> = { write: (value) => (value ? 'on' : 'off'), read: (json) => json === 'on' };

const space = rowsOf<ParaSpacing>();
export const spacingNode = node(
  () => new ParaSpacing(),
  [
    space('before', 'Before', twips),
    space('beforeAutoSpacing', 'BeforeAutoSpacing', onOff),
    space('after', 'After', twips),
    space('afterAutoSpacing', 'AfterAutoSpacing', onOff),
    space('lineRule', 'LineRule', lineRules),
    {
      key: 'line',
      write({ Line, LineRule }, writer) {
        // The number means nothing without its rule, so it is left out when either is missing or
        // the rule has no word.
        if (Line === undefined || LineRule === undefined || !lineRules.write(LineRule, writer)) return undefined;
        // One and a half lines under the automatic rule become 1.5 * 240 = 360; under the other
        // rules Line is a length and goes out in twips.
        return LineRule === linerule_Auto ? Math.round(Line * partsOfLine) : twips.write(Line, writer);
      },
      // The rule stands before it.
      read(json, into, reader) {
        const value = number.read(json, reader);
        // Without a rule the unit is unknown, and the value is dropped.
        if (value === undefined || into.LineRule === undefined) return;
        // The way back: 360 under the automatic rule gives 1.5 lines, and under the other rules it
        // is taken as twips.
        into.Line = into.LineRule === linerule_Auto ? value / partsOfLine : twips.read(value, reader);
      },
    },
    ...(['BeforePct', 'AfterPct', 'BeforeLines', 'AfterLines'] as const).map((name) =>
      space(name[0]!.toLowerCase() + name.slice(1), name, number),
    ),
  ],
);

/** The spacing of a drawing's paragraph: parts of a line, or a length in hundredths of a point. */
const hundredthOfPoint = 0.00352777778;
/**
 * The same as 1584 points, the upper bound for a length below.
 */
const mostHundredths = 158_400;
/** What is less than a whole counts for nothing, but for what only the arithmetic has taken from one. */
const wholePart = (value: number): number => Math.trunc(value + 0.01);
/**
 * A fraction wins over a length when both are given, and with neither the result is undefined. 1.5
 * gives `spcPct` 150000. A length of 4.2333333 is 1199.99999 hundredths, which wholePart lifts to
 * `spcPts` 1200 where plain cutting would give 1199. A negative length becomes 0.
 */
export const drawingSpacing = (fraction: number | undefined, length: number | undefined): object | undefined =>
  fraction !== undefined && fraction !== null
    ? { spcPct: wholePart(fraction * 100_000) }
    : length !== undefined && length !== null
      ? { spcPts: Math.min(Math.max(wholePart(length / hundredthOfPoint), 0), mostHundredths) }
      : undefined;

// Tab stops

const stop = rowsOf<CParaTab>();
const stopNode = node(
  () => new CParaTab(),
  [
    stop(
      'val',
      'Value',
      words({
        bar: tab_Bar,
        center: tab_Center,
        clear: tab_Clear,
        decimal: tab_Decimal,
        left: tab_Left,
        right: tab_Right,
      }) as Codec<number>,
    ),
    stop('pos', 'Pos', twips),
    stop('leader', 'Leader', tabLeaders),
  ],
);
/**
 * Stops that couldn't be read arrive as undefined and are passed over, so one bad entry doesn't
 * cost the others.
 */
function tabsOf(stops: readonly (CParaTab | undefined)[]): CParaTabs {
  const tabs = new CParaTabs();
  for (const one of stops) if (one) tabs.Add(one);
  return tabs;
}
const tabs: Codec<CParaTabs> = {
  write: ({ Tabs }, writer) => Tabs.map((one) => stopNode.write(one, writer)),
  read: (json, reader) => tabsOf(listOf(json).map((one) => stopNode.read(one, reader))),
};
/**
 * Left has no entry: it is what remains when neither this table nor the `decimal` sign decides.
 */
const sides: Readonly<Record<string, number | undefined>> = { ctr: tab_Center, r: tab_Right };
/** Those of drawings. */
export const drawingTabs: Codec<CParaTabs> = {
  // A decimal stop goes out as 'l' with `decimal: true`, and a stop without a position as 0.
  write: ({ Tabs }, writer) =>
    Tabs.map(({ Value, Pos = 0 }) => ({
      algn: Value === tab_Center ? 'ctr' : Value === tab_Right ? 'r' : 'l',
      pos: emu.write(Pos, writer),
      // Who knows three sides alone has the stop on the left.
      ...(Value === tab_Decimal && { decimal: true }),
    })),
  read: (json, reader) =>
    tabsOf(
      listOf(json).map((one) => {
        const { algn, pos, decimal } = objectOf(one);
        // The side is asked first. 'ctr' gives a centred stop even with `decimal`, 'l' with
        // `decimal` a decimal one, and 'l' alone or an unknown word a left one.
        const side = sides[String(algn)] ?? (decimal === true ? tab_Decimal : tab_Left);
        return new CParaTab(side, emu.read(pos, reader));
      }),
    ),
};

// Indents, borders, frames

const indent = rowsOf<CParaInd>();
const indents = node(
  () => new CParaInd(),
  [indent('left', 'Left', twips), indent('right', 'Right', twips), indent('firstLine', 'FirstLine', twips)],
);
const side = rowsOf<CParaBorders>();
/**
 * The JSON key is the name of the side in small letters, so 'Between' is stored as 'between'.
 */
const borders = node(
  () => new CParaBorders(),
  (['Top', 'Left', 'Bottom', 'Right', 'Between', 'Bar'] as const).map((name) =>
    side(name.toLowerCase(), name, borderNode),
  ),
);
/** The words of an enumeration whose names begin with capitals. */
const lowered = (table: Readonly<Record<string, number>>): Codec<number> =>
  words(
    Object.fromEntries(Object.entries(table).map(([name, value]) => [name[0]!.toLowerCase() + name.slice(1), value])),
  );
const frame = rowsOf<CFramePr>();
const frameNode = node(
  () => new CFramePr(),
  [
    frame('dropCap', 'DropCap', lowered(c_oKweDropCap)),
    frame('lines', 'Lines', number),
    frame('w', 'W', twips),
    frame('h', 'H', twips),
    frame('hRule', 'HRule', lineRules),
    frame('hSpace', 'HSpace', twips),
    frame('vSpace', 'VSpace', twips),
    frame('hAnchor', 'HAnchor', lowered(c_oKweHAnchor)),
    frame('vAnchor', 'VAnchor', lowered(c_oKweVAnchor)),
    frame('x', 'X', twips),
    frame('y', 'Y', twips),
    frame('xAlign', 'XAlign', lowered(c_oKweXAlign)),
    frame('yAlign', 'YAlign', lowered(c_oKweYAlign)),
    frame('wrap', 'Wrap', words({ around: wrap_Around, auto: wrap_Auto, none: wrap_None })),
  ],
);

const list: Codec<NumPr> = {
  // The list goes along with what refers to it.
  write({ NumId, Lvl }, writer) {
    // A list is sent along when the document has it, but the id is written in any case. That keeps
    // '0', which takes a paragraph out of the list of its style.
    const own = NumId ? writer?.document?.Numbering.GetNum(NumId) : null;
    if (own) writer!.SerNumbering(own);
    return { numId: NumId, ilvl: Lvl };
  },
  // The reader answers null for a list it can't make, or there may be no reader; both become
  // undefined, the codecs' sign for no value.
  read: (json, reader) => reader?.NumPrFromJSON(json) ?? undefined,
};

const own = rowsOf<CParaPr>();
export const alignments = words({
  left: align_Left,
  right: align_Right,
  center: align_Center,
  both: align_Justify,
  distribute: align_Distributed,
});
/**
 * Pairs of JSON key and property. A new flag needs just a line here to reach both kinds of
 * paragraph.
 */
const flags = [
  ['bidi', 'Bidi'],
  ['contextualSpacing', 'ContextualSpacing'],
  ['keepLines', 'KeepLines'],
  ['keepNext', 'KeepNext'],
  ['pageBreakBefore', 'PageBreakBefore'],
  ['widowControl', 'WidowControl'],
  ['suppressLineNumbers', 'SuppressLineNumbers'],
  ['suppressAutoHyphens', 'SuppressAutoHyphens'],
  ['snapToGrid', 'SnapToGrid'],
  ['autoSpaceDE', 'AutoSpaceDE'],
  ['autoSpaceDN', 'AutoSpaceDN'],
  ['overflowPunct', 'OverflowPunct'],
] as const;
/**
 * Rows that read and write the same in documents and drawings. `pPrChange` holds earlier
 * formatting in the same form, so its codec is `paragraphProperties` itself; `later` puts off the
 * look-up, since that constant is defined further down out of these very rows and can't be used
 * while the module is still loading.
 */
const common: readonly Row<CParaPr>[] = [
  ...flags.map(([key, name]) => own(key, name, flag)),
  own('jc', 'Jc', alignments as Codec<number>),
  own('outlineLvl', 'OutlineLvl', number),
  own('shd', 'Shd', shadingNode),
  unlessEmpty(own('pBdr', 'Brd', borders)),
  own('pStyle', 'PStyle', textStyleId),
  own('numPr', 'NumPr', list),
  own('framePr', 'FramePr', frameNode),
  own('bullet', 'Bullet', bulletNode as Codec<NonNullable<CParaPr['Bullet']>>),
  own('lvl', 'Lvl', number),
  own('defTabSz', 'DefaultTab', emu),
  own('lnSpcReduction', 'LnSpcReduction', number),
  own('defRPr', 'DefaultRunPr', drawingTextProperties),
  own('pPrChange', 'PrChange', later(() => paragraphProperties) as Codec<CParaPr>),
  own('reviewInfo', 'ReviewInfo', reviewInfo),
];

/** The formatting of paragraphs of a document. */
export const paragraphProperties = node(
  () => new CParaPr(),
  [
    ...common,
    unlessEmpty(own('ind', 'Ind', indents)),
    unlessEmpty(own('spacing', 'Spacing', spacingNode)),
    own('tabs', 'Tabs', tabs),
  ],
);

/** That of paragraphs in drawings, whose spaces are parts of lines or points. */
const oneSpace = (
  key: string,
  read: (into: ParaSpacing, fraction: number | undefined, length: number | undefined) => void,
  write: (from: ParaSpacing) => object | undefined,
): Row<CParaPr> => ({
  key,
  write: ({ Spacing }) => write(Spacing),
  // Fills the Spacing of the new properties in place. The `&&` lets undefined and 0 through
  // unchanged, so a space of 0 stays apart from one not given. An `spcPct` of 90000 becomes 0.9,
  // an `spcPts` of 1200 about 4.2333.
  read(json, { Spacing }, reader) {
    const { spcPct, spcPts } = objectOf(json);
    const points = number.read(spcPts, reader);
    const parts = number.read(spcPct, reader);
    read(Spacing, parts && parts / 100_000, points && points * hundredthOfPoint);
  },
});
/**
 * Indents of drawings stand directly among the paragraph's keys and not in an object of their own.
 * The row made for CParaInd does the work and is handed the nested Ind.
 */
const oneIndent = (key: string, name: 'Left' | 'Right' | 'FirstLine'): Row<CParaPr> => {
  const row = indent(key, name, emu);
  return {
    key,
    write: ({ Ind }, writer) => row.write(Ind, writer),
    read: (json, { Ind }, reader) => row.read(json, Ind, reader),
  };
};
/**
 * BeforePct and AfterPct count in hundredths of a line: an `spcPct` of 50000 is the fraction 0.5
 * and is stored as 50, and writing divides by 100 again before drawingSpacing.
 */
export const drawingParagraphProperties = node(
  () => new CParaPr(),
  [
    ...common,
    oneIndent('marL', 'Left'),
    oneIndent('marR', 'Right'),
    oneIndent('indent', 'FirstLine'),
    oneSpace(
      'lnSpc',
      (into, fraction, length) => {
        // A fraction brings the automatic rule, a length the exact one. On writing, a missing rule
        // counts as automatic, and the rules other than the automatic one give a length in points.
        into.Line = fraction ?? length;
        into.LineRule = fraction === undefined ? linerule_Exact : linerule_Auto;
      },
      ({ Line, LineRule }) =>
        LineRule === undefined || LineRule === linerule_Auto
          ? drawingSpacing(Line, undefined)
          : drawingSpacing(undefined, Line),
    ),
    oneSpace(
      'spcBef',
      (into, fraction, length) => Object.assign(into, { BeforePct: fraction && fraction * 100, Before: length }),
      ({ BeforePct, Before }) => drawingSpacing(BeforePct && BeforePct / 100, Before),
    ),
    oneSpace(
      'spcAft',
      (into, fraction, length) => Object.assign(into, { AfterPct: fraction && fraction * 100, After: length }),
      ({ AfterPct, After }) => drawingSpacing(AfterPct && AfterPct / 100, After),
    ),
    own('tabLst', 'Tabs', drawingTabs),
  ],
);
