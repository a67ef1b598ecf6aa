/*
 * Says how the properties of equations are stored: an item holds one typed value, and a converter
 * translates it between file and model. leaf makes the item, and builders such as marked, counted
 * and signed tie a converter to a property name; the rows of equationElements are put together
 * from them. The lists runProperties, equationParagraph and equationSettings serve runs, the
 * paragraph around equations and the whole document. Where a converter returns undefined on
 * writing, the item is left out, so its absence must mean that same value when the file is read.
 */
import {
  c_oSer_OMathBottomNodesType as B,
  c_oSer_OMathContentType as C,
  c_oKweBrkBin,
  c_oKweBrkBinSub,
  c_oKweFType,
  c_oKweLimLoc,
  c_oKweMathJc,
  c_oKweScript,
  c_oKweSty,
  c_oKweTopBot,
  c_oSer_OMathBottomNodesValType,
  c_oSer_MathPrType as Setting,
} from '../../common/base/codes/binary/documentEquations.ts';
import * as codes from '../../common/base/codes/equations.ts';
import * as formatting from '../../common/base/codes/textFormatting.ts';
import { items, properties } from '../../common/base/memory/itemFraming.ts';
import type { MathPr } from '../../common/formatting/MathPr.ts';
import { CMathBreak, type CMPrp } from '../math/characters/CMPrp.ts';
import { CMathMatrixColumnPr } from '../math/elements/matrices.ts';
import {
  converted,
  flag,
  type ItemField,
  ItemList,
  inner,
  long,
  twips,
  within,
  withinUnlessEmpty,
} from './ItemList.ts';

/**
 * Lengths are tagged ValTwips, the other values here Val.
 */
const { Val, ValTwips } = c_oSer_OMathBottomNodesValType;

/** The properties of all kinds of elements. */
export interface ElementProperties {
  alnScr?: boolean;
  aln?: boolean;
  baseJc?: number;
  /**
   * A code point, as with the other signs; -1 means that there is no sign.
   */
  begChr?: number;
  brk?: CMathBreak;
  cGp?: number;
  cGpRule?: number;
  chr?: number;
  /**
   * readElement overrides this and row from the arguments it finds, for kinds whose number of
   * arguments varies.
   */
  column?: number;
  cSp?: number;
  degHide?: boolean;
  diff?: boolean;
  endChr?: number;
  grow?: boolean;
  hideBot?: boolean;
  hideLeft?: boolean;
  hideRight?: boolean;
  hideTop?: boolean;
  limLoc?: number;
  maxDist?: number;
  /**
   * Neighbouring columns that share an alignment are one entry with a count.
   */
  mcs?: CMathMatrixColumnPr[];
  noBreak?: boolean;
  objDist?: number;
  opEmu?: boolean;
  plcHide?: boolean;
  pos?: number;
  row?: number;
  rSp?: number;
  rSpRule?: number;
  sepChr?: number;
  show?: boolean;
  shp?: number;
  strikeBLTR?: boolean;
  strikeH?: boolean;
  strikeTLBR?: boolean;
  strikeV?: boolean;
  subHide?: boolean;
  supHide?: boolean;
  transp?: boolean;
  /**
   * Read from the file for a fraction. For limits and scripts it is implied by the record and has
   * no item of its own.
   */
  type?: number;
  vertJc?: number;
  zeroAsc?: boolean;
  zeroDesc?: boolean;
  zeroWid?: boolean;
}

/** A property: an item that holds one property item. */
export const leaf = <T>(item: number, value: ItemField<T>): ItemField<T> => ({
  items: [item],
  // Here length covers the inside of the item. Parts with a tag that the value does not know are
  // passed over.
  read(input, into, _item, length) {
    properties.read(input.stream, length, (part, size) => {
      if (value.items.includes(part)) value.read(input, into, part, size);
    });
  },
  // The outer item uses the framing of the caller, the value inside it that of properties. If the
  // converter writes nothing, the outer item goes too.
  write: (out, framing, from) => withinUnlessEmpty(out, framing, item, () => value.write(out, properties, from)),
});

/** Numbers of the model and of the file: the first pair takes every other number. */
export const oneOf = (...pairs: readonly (readonly [model: number, file: number])[]) =>
  converted<number>({
    wire: 'byte',
    // With limits, a byte that fits no pair reads as NARY_SubSup, the model side of the first
    // pair. Reordering pairs therefore changes the fallback.
    read: (value: number) => (pairs.find(([, file]) => file === value) ?? pairs[0]!)[0],
    write: (value) => (pairs.find(([model]) => model === value) ?? pairs[0]!)[1],
  });

/**
 * Bottom comes first and is thus the fallback for an unknown value in both directions.
 */
const topOrBottom = (top: number, bottom: number) => oneOf([bottom, c_oKweTopBot.Bot], [top, c_oKweTopBot.Top]);
export const location = topOrBottom(codes.LOCATION_TOP, codes.LOCATION_BOT);
export const alignment = topOrBottom(codes.VJUST_TOP, codes.VJUST_BOT);
export const limits = oneOf(
  [formatting.NARY_SubSup, c_oKweLimLoc.SubSup],
  [formatting.NARY_UndOvr, c_oKweLimLoc.UndOvr],
);
/**
 * An unknown type of fraction is taken as one with a bar.
 */
export const fractionType = oneOf(
  [codes.BAR_FRACTION, c_oKweFType.Bar],
  [codes.SKEWED_FRACTION, c_oKweFType.Skw],
  [codes.LINEAR_FRACTION, c_oKweFType.Lin],
  [codes.NO_BAR_FRACTION, c_oKweFType.NoBar],
);
const { c_oKweXAlign: x, c_oKweYAlign: y } = formatting;
/**
 * The two directions fall back differently, which oneOf cannot express: an unknown byte reads as
 * top, while an unknown model value is written as centre.
 */
export const baseline = converted<number>({
  wire: 'byte',
  read: (value: number) =>
    value === y.Center ? codes.BASEJC_CENTER : value === y.Bottom ? codes.BASEJC_BOTTOM : codes.BASEJC_TOP,
  write: (value) => (value === codes.BASEJC_TOP ? y.Top : value === codes.BASEJC_BOTTOM ? y.Bottom : y.Center),
});
const columnAlignment = oneOf(
  [codes.MCJC_CENTER, x.Center],
  [codes.MCJC_LEFT, x.Left],
  [codes.MCJC_RIGHT, x.Right],
  [codes.MCJC_INSIDE, x.Inside],
  [codes.MCJC_OUTSIDE, x.Outside],
);
/**
 * Italic is first and so stands in for an unknown value, as roman does for script below.
 */
const style = oneOf(
  [codes.STY_ITALIC, c_oKweSty.Italic],
  [codes.STY_PLAIN, c_oKweSty.Plain],
  [codes.STY_BOLD, c_oKweSty.Bold],
  [codes.STY_BI, c_oKweSty.BoldItalic],
);
const script = oneOf(
  [codes.TXT_ROMAN, c_oKweScript.Roman],
  [codes.TXT_SCRIPT, c_oKweScript.Script],
  [codes.TXT_FRAKTUR, c_oKweScript.Fraktur],
  [codes.TXT_DOUBLE_STRUCK, c_oKweScript.DoubleStruck],
  [codes.TXT_SANS_SERIF, c_oKweScript.SansSerif],
  [codes.TXT_MONOSPACE, c_oKweScript.Monospace],
);

/** Without a letter there is no sign at all. */
const sign = converted<number>({
  wire: 'text',
  // Keeps the first letter only, taken as a code point so that one of two UTF-16 units stays
  // whole. An empty text becomes -1 and is written as empty again, which keeps a sign that was
  // taken away apart from one that the file does not mention.
  read: (value: string) => value.codePointAt(0) ?? -1,
  write: (code) => (code < 0 ? '' : String.fromCodePoint(code)),
});

/** A break at an operator; 0 where it is aligned at none. */
export const lineBreak = converted<CMathBreak>({
  wire: 'long',
  read(value: number) {
    const made = new CMathBreak();
    // A 0 still yields a break, only without alnAt, so the break itself is not lost: 2 is read as
    // alnAt 2 and written as 2, and a break without alnAt is written as 0.
    if (value > 0) made.alnAt = value;
    return made;
  },
  write: (value) => value.alnAt ?? 0,
});

/** A flag that is written only when it is set. */
const mark = converted<boolean>({
  wire: 'byte',
  read: (value) => value !== 0,
  // A false flag leaves no trace in the file, so this suits only properties whose absence means
  // false.
  write: (value) => (value ? 1 : undefined),
});
/** A flag that is set unless the file says otherwise. */
const unset = converted<boolean>({
  wire: 'byte',
  read: (value) => value !== 0,
  // Only false is written, as 0. On reading, true has to come from elsewhere when the item is
  // missing, as from the implied show of a phantom.
  write: (value) => (value ? undefined : 0),
});
/** A flag that the model holds as a number. */
const switched = converted<number>({
  wire: 'byte',
  // Any byte other than 0 becomes 1.
  read: (value: number) => (value ? 1 : 0),
  write: (value) => (value ? 1 : undefined),
});
/** A number that is written only when it says something. */
const count = converted<number>({
  wire: 'long',
  read: (value: number) => value,
  // A 0 is left out just like a missing number, so it is not told apart from one after saving.
  write: (value) => value || undefined,
});

/**
 * Collects the names whose values fit Value, regardless of their being optional. Name<number>
 * contains chr and row but not grow or mcs, so giving counted the name of a flag does not compile.
 */
type Name<Value> = {
  [K in keyof ElementProperties]-?: NonNullable<ElementProperties[K]> extends Value ? K : never;
}[keyof ElementProperties];
export type Property = ItemField<ElementProperties>;

export const marked = (item: number, name: Name<boolean>): Property => leaf(item, mark<ElementProperties>(Val, name));
export const unmarked = (item: number, name: Name<boolean>): Property =>
  leaf(item, unset<ElementProperties>(Val, name));
export const switchedOn = (item: number, name: Name<number>): Property =>
  leaf(item, switched<ElementProperties>(Val, name));
export const counted = (item: number, name: Name<number>): Property => leaf(item, count<ElementProperties>(Val, name));
export const signed = (item: number, name: Name<number>): Property => leaf(item, sign<ElementProperties>(Val, name));

/**
 * Column groups nest as Mcs, Mc, McPr and then Count and McJc. This list covers the innermost
 * level, columnHolder the McPr around it.
 */
const columnItems = new ItemList<CMathMatrixColumnPr>(items, [
  leaf(B.Count, long<CMathMatrixColumnPr>(Val, 'count')),
  leaf(B.McJc, columnAlignment<CMathMatrixColumnPr>(Val, 'mcJc')),
]);
const columnHolder = new ItemList<{ group: CMathMatrixColumnPr }>(items, [
  inner<{ group: CMathMatrixColumnPr }, CMathMatrixColumnPr>(
    C.McPr,
    'group',
    columnItems,
    () => new CMathMatrixColumnPr(),
  ),
]);
export const columnGroups: Property = {
  items: [B.Mcs],
  read(input, into, _item, length) {
    const groups: CMathMatrixColumnPr[] = [];
    items.read(input.stream, length, (item, size) => {
      // The group made here remains if an Mc holds no McPr, so each Mc gives one entry and the
      // order of the columns is kept.
      if (item === C.Mc) groups.push(columnHolder.read(input, size, { group: new CMathMatrixColumnPr() }).group);
    });
    into.mcs = groups;
  },
  write(out, framing, { mcs }) {
    // Written even when there are no groups, as an empty Mcs.
    within(out, framing, B.Mcs, () => {
      for (const group of mcs ?? []) within(out, items, C.Mc, () => columnHolder.write(out, { group }));
    });
  },
};

/**
 * Read into an object that the caller makes, so an item missing from the file leaves the value
 * which that object started with.
 */
export const runProperties = new ItemList<CMPrp>(items, [
  leaf(B.Aln, mark<CMPrp>(Val, 'aln')),
  leaf(B.Brk, lineBreak<CMPrp>(Val, 'brk')),
  leaf(B.Lit, mark<CMPrp>(Val, 'lit')),
  leaf(B.Nor, mark<CMPrp>(Val, 'nor')),
  leaf(B.Scr, script<CMPrp>(Val, 'scr')),
  leaf(B.Sty, style<CMPrp>(Val, 'sty')),
]);

/**
 * Serves both the alignment of an equation and the default of the document. Justify is paired with
 * CenterGroup and is the fallback in both directions.
 */
const justification = oneOf(
  [formatting.align_Justify, c_oKweMathJc.CenterGroup],
  [formatting.align_Center, c_oKweMathJc.Center],
  [formatting.align_Left, c_oKweMathJc.Left],
  [formatting.align_Right, c_oKweMathJc.Right],
);
/**
 * writeEquation passes the equation itself as the source, so the field has to bear the name that
 * ParaMath gives it.
 */
export const equationParagraph = new ItemList<{ Jc?: number | undefined }>(items, [
  leaf(B.MJc, justification<{ Jc?: number | undefined }>(Val, 'Jc')),
]);

/**
 * Builds the item for a length setting. The value is tagged ValTwips, so one stored under Val
 * would be passed over on reading.
 */
const length = (
  item: number,
  name: 'lMargin' | 'rMargin' | 'preSp' | 'postSp' | 'interSp' | 'intraSp' | 'wrapIndent',
) => leaf(item, twips<MathPr>(ValTwips, name));

/** How a document sets its equations. */
export const equationSettings = new ItemList<MathPr>(items, [
  leaf(
    Setting.BrkBin,
    oneOf(
      [formatting.BREAK_BEFORE, c_oKweBrkBin.Before],
      [formatting.BREAK_AFTER, c_oKweBrkBin.After],
      [formatting.BREAK_REPEAT, c_oKweBrkBin.Repeat],
    )<MathPr>(Val, 'brkBin'),
  ),
  leaf(
    Setting.BrkBinSub,
    oneOf(
      [formatting.BREAK_MIN_MIN, c_oKweBrkBinSub.MinusMinus],
      [formatting.BREAK_PLUS_MIN, c_oKweBrkBinSub.PlusMinus],
      [formatting.BREAK_MIN_PLUS, c_oKweBrkBinSub.MinusPlus],
    )<MathPr>(Val, 'brkBinSub'),
  ),
  leaf(Setting.SmallFrac, flag<MathPr>(Val, 'smallFrac')),
  leaf(Setting.DispDef, flag<MathPr>(Val, 'dispDef')),
  length(Setting.LMargin, 'lMargin'),
  length(Setting.RMargin, 'rMargin'),
  leaf(Setting.DefJc, justification<MathPr>(Val, 'defJc')),
  length(Setting.PreSp, 'preSp'),
  length(Setting.PostSp, 'postSp'),
  length(Setting.InterSp, 'interSp'),
  length(Setting.IntraSp, 'intraSp'),
  length(Setting.WrapIndent, 'wrapIndent'),
  leaf(Setting.WrapRight, flag<MathPr>(Val, 'wrapRight')),
  leaf(Setting.IntLim, limits<MathPr>(Val, 'intLim')),
  leaf(Setting.NaryLim, limits<MathPr>(Val, 'naryLim')),
]);
