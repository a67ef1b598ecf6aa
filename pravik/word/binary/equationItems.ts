import { c_oSerParType, c_oSerRevision, c_oSerRunType as R } from '../../common/base/codes/documentBinary.ts';
import {
  c_oSer_OMathBottomNodesType as B,
  c_oSer_OMathContentType as C,
  c_oKweBrkBin,
  c_oKweBrkBinSub,
  c_oKweFType,
  c_oKweLimLoc,
  c_oKweMathJc,
  c_oKweScript,
  c_oKweShp,
  c_oKweSty,
  c_oKweTopBot,
  c_oSer_OMathBottomNodesValType,
  c_oSer_MathPrType as Setting,
} from '../../common/base/codes/documentEquations.ts';
import * as codes from '../../common/base/codes/equations.ts';
import * as formatting from '../../common/base/codes/textFormatting.ts';
import { closeItem, type Framing, items, properties } from '../../common/base/memory/itemFraming.ts';
import { CMathBreak, CMPrp } from '../math/characters/CMPrp.ts';
import { createMathElement } from '../math/characters/CMathText.ts';
import { CMathContent, type MathItem } from '../math/content/CMathContent.ts';
import { CBorderBox, CBox, CPhantom } from '../math/elements/boxes.ts';
import type { CMathBase } from '../math/elements/CMathBase.ts';
import { CAccent, CBar, CGroupCharacter } from '../math/elements/characters.ts';
import { CDelimiter } from '../math/elements/delimiters.ts';
import { CFraction } from '../math/elements/fractions.ts';
import { CLimit, CMathFunc } from '../math/elements/limits.ts';
import { CEqArray, CMathMatrix, CMathMatrixColumnPr } from '../math/elements/matrices.ts';
import { CNary } from '../math/elements/nary.ts';
import { CRadical } from '../math/elements/radicals.ts';
import { CDegree, CDegreeSubSup } from '../math/elements/scripts.ts';
import { ParaMath } from '../math/ParaMath.ts';
import type { CParagraphContentBase } from '../paragraph/items/CParagraphContentBase.ts';
import { CTextPr } from '../properties/CTextPr.ts';
import type { MathPr } from '../properties/MathPr.ts';
import type { ReviewInfo } from '../properties/ReviewInfo.ts';
import type { ParaRun } from '../run/ParaRun.ts';
import { converted, flag, type ItemField, type ItemInput, ItemList, type ItemOutput, inner, long, twips } from './ItemList.ts';
import { readReview, writeReview } from './reviewItems.ts';
import { textItems } from './textItems.ts';

const { Val, ValTwips } = c_oSer_OMathBottomNodesValType;

/** The properties of all kinds of elements. */
interface ElementProperties {
  alnScr?: boolean;
  aln?: boolean;
  baseJc?: number;
  begChr?: number;
  brk?: CMathBreak;
  cGp?: number;
  cGpRule?: number;
  chr?: number;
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
  type?: number;
  vertJc?: number;
  zeroAsc?: boolean;
  zeroDesc?: boolean;
  zeroWid?: boolean;
}

/** A property: an item that holds one property item. */
const leaf = <T>(item: number, value: ItemField<T>): ItemField<T> => ({
  items: [item],
  read(input, into, _item, length) {
    properties.read(input.stream, length, (part, size) => {
      if (value.items.includes(part)) value.read(input, into, part, size);
    });
  },
  write(out, framing, from) {
    const { memory } = out;
    const start = memory.pos;
    const mark = framing.open(memory, item);
    value.write(out, properties, from);
    if (memory.pos === mark) memory.pos = start;
    else closeItem(memory, mark);
  },
});

/** Numbers of the model and of the file: the first pair takes every other number. */
const oneOf = (...pairs: readonly (readonly [model: number, file: number])[]) =>
  converted<number>({
    wire: 'byte',
    read: (value: number) => (pairs.find(([, file]) => file === value) ?? pairs[0]!)[0],
    write: (value) => (pairs.find(([model]) => model === value) ?? pairs[0]!)[1],
  });

const topOrBottom = (top: number, bottom: number) => oneOf([bottom, c_oKweTopBot.Bot], [top, c_oKweTopBot.Top]);
const location = topOrBottom(codes.LOCATION_TOP, codes.LOCATION_BOT);
const alignment = topOrBottom(codes.VJUST_TOP, codes.VJUST_BOT);
const limits = oneOf(
  [formatting.NARY_SubSup, c_oKweLimLoc.SubSup],
  [formatting.NARY_UndOvr, c_oKweLimLoc.UndOvr],
);
const fractionType = oneOf(
  [codes.BAR_FRACTION, c_oKweFType.Bar],
  [codes.SKEWED_FRACTION, c_oKweFType.Skw],
  [codes.LINEAR_FRACTION, c_oKweFType.Lin],
  [codes.NO_BAR_FRACTION, c_oKweFType.NoBar],
);
const { c_oKweXAlign: x, c_oKweYAlign: y } = formatting;
const baseline = converted<number>({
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
  read: (value: string) => value.codePointAt(0) ?? -1,
  write: (code) => (code < 0 ? '' : String.fromCodePoint(code)),
});

/** A break at an operator; 0 where it is aligned at none. */
const lineBreak = converted<CMathBreak>({
  wire: 'long',
  read(value: number) {
    const made = new CMathBreak();
    if (value > 0) made.alnAt = value;
    return made;
  },
  write: (value) => value.alnAt ?? 0,
});

/** A flag that is written only when it is set. */
const mark = converted<boolean>({
  wire: 'byte',
  read: (value) => value !== 0,
  write: (value) => (value ? 1 : undefined),
});
/** A number that is written only when it says something. */
const count = converted<number>({
  wire: 'long',
  read: (value: number) => value,
  write: (value) => value || undefined,
});

type Name<Value> = { [K in keyof ElementProperties]-?: NonNullable<ElementProperties[K]> extends Value ? K : never }[keyof ElementProperties];
type Property = ItemField<ElementProperties>;

const marked = (item: number, name: Name<boolean>): Property => leaf(item, mark<ElementProperties>(Val, name));
const counted = (item: number, name: Name<number>): Property => leaf(item, count<ElementProperties>(Val, name));
const signed = (item: number, name: Name<number>): Property => leaf(item, sign<ElementProperties>(Val, name));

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
const columnGroups: Property = {
  items: [B.Mcs],
  read(input, into, _item, length) {
    const groups: CMathMatrixColumnPr[] = [];
    items.read(input.stream, length, (item, size) => {
      if (item === C.Mc) groups.push(columnHolder.read(input, size, { group: new CMathMatrixColumnPr() }).group);
    });
    into.mcs = groups;
  },
  write(out, framing, { mcs }) {
    within(out, framing, B.Mcs, () => {
      for (const group of mcs ?? []) within(out, items, C.Mc, () => columnHolder.write(out, { group }));
    });
  },
};

function within({ memory }: ItemOutput, framing: Framing, item: number, write: () => void): void {
  const opened = framing.open(memory, item);
  write();
  closeItem(memory, opened);
}

/** A kind of elements: its record, that of its properties, and its arguments in the order of the file. */
interface Kind {
  readonly record: number;
  readonly properties: number;
  readonly list: ItemList<ElementProperties>;
  /** The records of the arguments, and which of the element's arguments each is; none where their number varies. */
  readonly arguments: readonly (readonly [item: number, index: number])[];
  readonly Class: new (properties: Readonly<Record<string, unknown>>) => CMathBase;
  /** What the record itself says, and what a missing property means. */
  readonly implied: ElementProperties;
}

const kind = (
  [record, propertyRecord]: readonly [number, number],
  Class: Kind['Class'],
  fields: readonly Property[],
  args: Kind['arguments'],
  implied: ElementProperties = {},
): Kind => ({
  record,
  properties: propertyRecord,
  Class,
  list: new ItemList(items, fields),
  arguments: args,
  implied,
});

const base = [[C.Element, 0]] as const;

const kinds: readonly Kind[] = [
  kind([C.Acc, C.AccPr], CAccent, [signed(B.Chr, 'chr')], base),
  kind([C.Bar, C.BarPr], CBar, [leaf(B.Pos, location<ElementProperties>(Val, 'pos'))], base),
  kind(
    [C.BorderBox, C.BorderBoxPr],
    CBorderBox,
    [
      marked(B.HideBot, 'hideBot'),
      marked(B.HideLeft, 'hideLeft'),
      marked(B.HideRight, 'hideRight'),
      marked(B.HideTop, 'hideTop'),
      marked(B.StrikeBLTR, 'strikeBLTR'),
      marked(B.StrikeH, 'strikeH'),
      marked(B.StrikeTLBR, 'strikeTLBR'),
      marked(B.StrikeV, 'strikeV'),
    ],
    base,
  ),
  kind(
    [C.Box, C.BoxPr],
    CBox,
    [
      marked(B.Aln, 'aln'),
      leaf(B.Brk, lineBreak<ElementProperties>(Val, 'brk')),
      marked(B.Diff, 'diff'),
      marked(B.NoBreak, 'noBreak'),
      marked(B.OpEmu, 'opEmu'),
    ],
    base,
  ),
  kind(
    [C.Delimiter, C.DelimiterPr],
    CDelimiter,
    [
      counted(B.Column, 'column'),
      signed(B.BegChr, 'begChr'),
      signed(B.EndChr, 'endChr'),
      leaf(B.Grow, flag<ElementProperties>(Val, 'grow')),
      signed(B.SepChr, 'sepChr'),
      leaf(
        B.Shp,
        oneOf(
          [codes.DELIMITER_SHAPE_CENTERED, c_oKweShp.Centered],
          [codes.DELIMITER_SHAPE_MATCH, c_oKweShp.Match],
        )<ElementProperties>(Val, 'shp'),
      ),
    ],
    [],
  ),
  kind(
    [C.EqArr, C.EqArrPr],
    CEqArray,
    [
      counted(B.Row, 'row'),
      leaf(B.BaseJc, baseline<ElementProperties>(Val, 'baseJc')),
      counted(B.MaxDist, 'maxDist'),
      counted(B.ObjDist, 'objDist'),
      counted(B.RSp, 'rSp'),
      counted(B.RSpRule, 'rSpRule'),
    ],
    [],
  ),
  kind(
    [C.Fraction, C.FPr],
    CFraction,
    [leaf(B.Type, fractionType<ElementProperties>(Val, 'type'))],
    [
      [C.Num, 0],
      [C.Den, 1],
    ],
  ),
  kind(
    [C.Func, C.FuncPr],
    CMathFunc,
    [],
    [
      [C.FName, 0],
      [C.Element, 1],
    ],
  ),
  kind(
    [C.GroupChr, C.GroupChrPr],
    CGroupCharacter,
    [
      signed(B.Chr, 'chr'),
      leaf(B.Pos, location<ElementProperties>(Val, 'pos')),
      leaf(B.VertJc, alignment<ElementProperties>(Val, 'vertJc')),
    ],
    base,
  ),
  kind([C.LimLow, C.LimLowPr], CLimit, [], [...base, [C.Lim, 1]], { type: codes.LIMIT_LOW }),
  kind([C.LimUpp, C.LimUppPr], CLimit, [], [[C.Lim, 1], ...base], { type: codes.LIMIT_UP }),
  kind(
    [C.Matrix, C.MPr],
    CMathMatrix,
    [
      counted(B.Row, 'row'),
      leaf(B.BaseJc, baseline<ElementProperties>(Val, 'baseJc')),
      counted(B.CGp, 'cGp'),
      counted(B.CGpRule, 'cGpRule'),
      counted(B.CSp, 'cSp'),
      columnGroups,
      marked(B.PlcHide, 'plcHide'),
      counted(B.RSp, 'rSp'),
      counted(B.RSpRule, 'rSpRule'),
    ],
    [],
  ),
  kind(
    [C.Nary, C.NaryPr],
    CNary,
    [
      signed(B.Chr, 'chr'),
      marked(B.Grow, 'grow'),
      leaf(B.LimLoc, limits<ElementProperties>(Val, 'limLoc')),
      marked(B.SubHide, 'subHide'),
      marked(B.SupHide, 'supHide'),
    ],
    [
      [C.Sub, 0],
      [C.Sup, 1],
      [C.Element, 2],
    ],
  ),
  kind(
    [C.Phant, C.PhantPr],
    CPhantom,
    [
      leaf(B.Show, flag<ElementProperties>(Val, 'show')),
      marked(B.Transp, 'transp'),
      marked(B.ZeroAsc, 'zeroAsc'),
      marked(B.ZeroDesc, 'zeroDesc'),
      marked(B.ZeroWid, 'zeroWid'),
    ],
    base,
    { show: true },
  ),
  kind(
    [C.Rad, C.RadPr],
    CRadical,
    [marked(B.DegHide, 'degHide')],
    [
      [C.Deg, 0],
      [C.Element, 1],
    ],
  ),
  kind(
    [C.SPre, C.SPrePr],
    CDegreeSubSup,
    [],
    [
      [C.Sub, 1],
      [C.Sup, 2],
      [C.Element, 0],
    ],
    { type: codes.DEGREE_PreSubSup },
  ),
  kind([C.SSub, C.SSubPr], CDegree, [], [...base, [C.Sub, 1]], { type: codes.DEGREE_SUBSCRIPT }),
  kind(
    [C.SSubSup, C.SSubSupPr],
    CDegreeSubSup,
    [marked(B.AlnScr, 'alnScr')],
    [...base, [C.Sub, 1], [C.Sup, 2]],
    { type: codes.DEGREE_SubSup },
  ),
  kind([C.SSup, C.SSupPr], CDegree, [], [...base, [C.Sup, 1]], { type: codes.DEGREE_SUPERSCRIPT }),
];
const kindByRecord = new Map(kinds.map((one) => [one.record, one]));

const kindOf = (element: CMathBase): Kind =>
  kinds.find(
    ({ Class, implied }) =>
      element instanceof Class && (implied.type ?? null) === (implied.type === undefined ? null : typeOf(element)),
  )!;
const typeOf = ({ Pr }: CMathBase): unknown => (Pr as { type?: number }).type;

const runProperties = new ItemList<CMPrp>(items, [
  leaf(B.Aln, mark<CMPrp>(Val, 'aln')),
  leaf(B.Brk, lineBreak<CMPrp>(Val, 'brk')),
  leaf(B.Lit, mark<CMPrp>(Val, 'lit')),
  leaf(B.Nor, mark<CMPrp>(Val, 'nor')),
  leaf(B.Scr, script<CMPrp>(Val, 'scr')),
  leaf(B.Sty, style<CMPrp>(Val, 'sty')),
]);

/** The formatting of an element's signs, which may be a tracked change of the whole element. */
interface SignFormat {
  textPr: CTextPr;
  review?: ReviewInfo;
}

function readSignFormat(input: ItemInput, length: number): SignFormat {
  const format: SignFormat = { textPr: new CTextPr() };
  items.read(input.stream, length, (item, size) => {
    if (item === R.rPr) textItems.read(input, size, format.textPr);
    else if (item === R.ins || item === R.del) {
      format.review = readReview(input, size, (part, inside) => {
        if (part === c_oSerRevision.rPr) textItems.read(input, inside, format.textPr);
      });
      format.review.setType(item === R.ins ? formatting.reviewtype_Add : formatting.reviewtype_Remove);
    }
  });
  return format;
}

function writeSignFormat(out: ItemOutput, element: CMathBase): void {
  const write = (): void => textItems.write(out, element.CtrPrp);
  const { ReviewInfo: review } = element;
  const type = element.GetReviewType();
  if (!review || type === formatting.reviewtype_Common) within(out, items, R.rPr, write);
  else
    within(out, items, type === formatting.reviewtype_Add ? R.ins : R.del, () => {
      writeReview(out, review);
      within(out, items, c_oSerRevision.rPr, write);
    });
}

function readElement(input: ItemInput, length: number, kind: Kind): CMathBase {
  const found: Record<string, unknown> = { ...kind.implied };
  let format: SignFormat | undefined;
  const content: CMathContent[] = [];
  const rows: CMathContent[][] = [];
  const readArgument = (size: number): CMathContent => readArgumentInto(input, size, new CMathContent());
  items.read(input.stream, length, (item, size) => {
    if (item === kind.properties) {
      const start = input.stream.cur;
      kind.list.read(input, size, found);
      input.stream.Seek2(start);
      items.read(input.stream, size, (part, inside) => {
        if (part === B.CtrlPr) format = readSignFormat(input, inside);
      });
    } else if (item === C.CtrlPr) format = readSignFormat(input, size);
    else if (item === C.Mr) {
      const row: CMathContent[] = [];
      items.read(input.stream, size, (part, inside) => {
        if (part === C.Element) row.push(readArgument(inside));
      });
      if (row.length) rows.push(row);
    } else if (kind.arguments.length === 0) {
      if (item === C.Element) content.push(readArgument(size));
    } else {
      const place = kind.arguments.find(([record]) => record === item);
      if (place) content[place[1]] = readArgument(size);
    }
  });
  // The arguments that are there count, whatever the properties say.
  if (kind.arguments.length === 0) Object.assign(found, { column: content.length, row: rows.length || content.length });
  if (rows.length) Object.assign(found, { mrs: rows, column: undefined });
  const element = new kind.Class({ ...found, content, ctrPrp: format?.textPr ?? new CTextPr() });
  element.ReviewInfo = format?.review;
  return element;
}

function writeElement(out: ItemOutput, element: CMathBase): void {
  const { record, properties: propertyRecord, list, arguments: places } = kindOf(element);
  const writeArgument = (item: number, argument: CMathContent): void =>
    within(out, items, item, () => writeArgumentItems(out, argument));
  within(out, items, record, () => {
    within(out, items, propertyRecord, () => {
      list.write(out, element.getPropsForWrite());
      within(out, items, B.CtrlPr, () => writeSignFormat(out, element));
    });
    if (element instanceof CMathMatrix)
      for (let row = 0; row < element.nRow; row++)
        within(out, items, C.Mr, () => {
          for (let column = 0; column < element.nCol; column++)
            writeArgument(C.Element, element.getContentElement(row, column));
        });
    else if (places.length === 0) for (const argument of element.Content) writeArgument(C.Element, argument);
    else for (const [item, index] of places) writeArgument(item, element.Content[index]!);
  });
}

function readRunItems(input: ItemInput, length: number, run: ParaRun): void {
  const { stream } = input;
  items.read(stream, length, (item, size) => {
    if (item === C.RPr) textItems.read(input, size, run.Pr);
    else if (item === C.MRPr) run.MathPrp = runProperties.read(input, size, new CMPrp());
    else if (item === C.MText)
      run.ConcatToContent(Array.from(stream.GetString2LE(size), (letter) => createMathElement(letter.codePointAt(0)!)));
    else if (item === C.Ins || item === C.Del) {
      run.ReviewInfo = readReview(input, size, (part, inside) => {
        if (part === c_oSerRevision.ContentRun) readRunItems(input, inside, run);
      });
      run.ReviewInfo.setType(item === C.Ins ? formatting.reviewtype_Add : formatting.reviewtype_Remove);
    }
  });
}

function writeRun(out: ItemOutput, run: ParaRun): void {
  const write = (): void => {
    within(out, items, C.RPr, () => textItems.write(out, run.Pr));
    within(out, items, C.MRPr, () => runProperties.write(out, run.MathPrp));
    const letters = run.IsPlaceholder() ? [] : run.Content.map((element) => element.GetCodePoint() ?? 0x20);
    items.text(out.memory, C.MText, String.fromCodePoint(...letters));
  };
  const type = run.GetReviewType();
  if (!run.ReviewInfo || type === formatting.reviewtype_Common) write();
  else
    within(out, items, type === formatting.reviewtype_Add ? C.Ins : C.Del, () => {
      writeReview(out, run.ReviewInfo!);
      within(out, items, c_oSerRevision.ContentRun, write);
    });
}

function readArgumentInto(input: ItemInput, length: number, argument: CMathContent): CMathContent {
  const content: MathItem[] = [];
  items.read(input.stream, length, (item, size) => {
    if (item === C.ArgPr)
      items.read(input.stream, size, (part, inside) => {
        if (part !== B.ArgSz) return;
        properties.read(input.stream, inside, (value) => {
          if (value === Val) argument.SetArgSize(input.stream.GetLong());
        });
      });
    else if (item === C.MRun) {
      const run = argument.createMathRun();
      readRunItems(input, size, run);
      content.push(run);
    } else {
      const found = kindByRecord.get(item);
      if (found) content.push(readElement(input, size, found));
    }
  });
  argument.Concat_ToEnd(content);
  return argument;
}

function writeArgumentItems(out: ItemOutput, argument: CMathContent): void {
  const size = argument.GetArgSize();
  if (size)
    within(out, items, C.ArgPr, () =>
      within(out, items, B.ArgSz, () => properties.long(out.memory, Val, size)),
    );
  for (const item of argument.Content) {
    if (!item.IsRun()) writeElement(out, item);
    else if (!item.IsPlaceholder()) within(out, items, C.MRun, () => writeRun(out, item));
  }
}

function readEquation(input: ItemInput, length: number): ParaMath {
  const equation = new ParaMath();
  readArgumentInto(input, length, equation.Root);
  equation.Root.Correct_Content(true);
  return equation;
}

const justification = oneOf(
  [formatting.align_Justify, c_oKweMathJc.CenterGroup],
  [formatting.align_Center, c_oKweMathJc.Center],
  [formatting.align_Left, c_oKweMathJc.Left],
  [formatting.align_Right, c_oKweMathJc.Right],
);
const equationParagraph = new ItemList<{ Jc?: number | undefined }>(items, [
  leaf(B.MJc, justification<{ Jc?: number | undefined }>(Val, 'Jc')),
]);

/** Reads an equation, or several that stand on lines of their own, with text between them. */
export function readEquations(
  input: ItemInput,
  item: number,
  length: number,
  take: (item: CParagraphContentBase) => void,
  readRun: (length: number) => CParagraphContentBase,
): void {
  if (item === c_oSerParType.OMath) {
    take(readEquation(input, length));
    return;
  }
  const own: { Jc?: number | undefined } = {};
  items.read(input.stream, length, (part, size) => {
    if (part === C.OMathParaPr) equationParagraph.read(input, size, own);
    else if (part === C.Run) take(readRun(size));
    else if (part === C.OMath) {
      const equation = readEquation(input, size);
      equation.Jc = own.Jc;
      take(equation);
    }
  });
}

/** Only equations on lines of their own have an alignment. */
export function writeEquation(out: ItemOutput, equation: ParaMath): void {
  if (equation.Is_Inline() && equation.Jc === undefined) {
    within(out, items, c_oSerParType.OMath, () => writeArgumentItems(out, equation.Root));
    return;
  }
  within(out, items, c_oSerParType.OMathPara, () => {
    if (equation.Jc !== undefined)
      within(out, items, C.OMathParaPr, () => equationParagraph.write(out, equation));
    within(out, items, C.OMath, () => writeArgumentItems(out, equation.Root));
  });
}

const length = (item: number, name: 'lMargin' | 'rMargin' | 'preSp' | 'postSp' | 'interSp' | 'intraSp' | 'wrapIndent') =>
  leaf(item, twips<MathPr>(ValTwips, name));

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
