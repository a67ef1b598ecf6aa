/*
 * Lays down how each element of an equation stands in the binary file: its record number, the
 * record of its properties, the list that reads and writes them, the records of its arguments and
 * its model class. Reading goes from a record to a row through kindByRecord, and writing goes from
 * a live element to its row through kindOf. readElement and writeElement then take what differs
 * between kinds from that row, apart from the nested rows of a matrix. The table is built once,
 * when the module loads.
 */
import {
  c_oSer_OMathBottomNodesType as B,
  c_oSer_OMathContentType as C,
  c_oKweShp,
  c_oSer_OMathBottomNodesValType,
} from '../../common/base/codes/binary/documentEquations.ts';
import * as codes from '../../common/base/codes/equations.ts';
import { items } from '../../common/base/memory/itemFraming.ts';
import { CBorderBox, CBox, CPhantom } from '../math/elements/boxes.ts';
import type { CMathBase } from '../math/elements/CMathBase.ts';
import { CAccent, CBar, CGroupCharacter } from '../math/elements/characters.ts';
import { CDelimiter } from '../math/elements/delimiters.ts';
import { CFraction } from '../math/elements/fractions.ts';
import { CLimit, CMathFunc } from '../math/elements/limits.ts';
import { CEqArray, CMathMatrix } from '../math/elements/matrices.ts';
import { CNary } from '../math/elements/nary.ts';
import { CRadical } from '../math/elements/radicals.ts';
import { CDegree, CDegreeSubSup } from '../math/elements/scripts.ts';
import {
  alignment,
  baseline,
  columnGroups,
  counted,
  type ElementProperties,
  fractionType,
  leaf,
  limits,
  lineBreak,
  location,
  marked,
  oneOf,
  type Property,
  signed,
  switchedOn,
  unmarked,
} from './equationProperties.ts';
import { ItemList } from './ItemList.ts';

/** A kind of elements: its record, that of its properties, and its arguments in the order of the file. */
export interface Kind {
  /**
   * Key in kindByRecord, so of two rows with the same number only the later one could be read.
   */
  readonly record: number;
  /**
   * Written for an element even if no property has anything to say, because CtrlPr goes inside it
   * too.
   */
  readonly properties: number;
  /**
   * Covers the properties except CtrlPr, which holds text formatting and tracked changes.
   */
  readonly list: ItemList<ElementProperties>;
  /** The records of the arguments, and which of the element's arguments each is; none where their number varies. */
  readonly arguments: readonly (readonly [item: number, index: number])[];
  /**
   * Called with one object that holds the properties read, the content and ctrPrp. kindOf also
   * uses it for its instanceof test.
   */
  readonly Class: new (properties: Readonly<Record<string, unknown>>) => CMathBase;
  /** What the record itself says, and what a missing property means. */
  readonly implied: ElementProperties;
}

const { Val } = c_oSer_OMathBottomNodesValType;

/**
 * Builds one row. CtrlPr is passed as an item handled elsewhere: readElement fetches it in a
 * second pass, and writeElement writes it after the list.
 */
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
  list: new ItemList(items, fields, { elsewhere: [B.CtrlPr] }),
  arguments: args,
  implied,
});

/**
 * The single Element argument, at index 0. Where a row spreads it decides when it is written:
 * LimLow puts it before Lim, LimUpp after.
 */
const base = [[C.Element, 0]] as const;

/**
 * An argument list is in the order of writing, while its second number is the place in Content.
 * SPre writes Sub, Sup, Element from places 1, 2, 0, so its base is at 0 as in SSubSup. An empty
 * list means a varying number: Delimiter, EqArr, Matrix. CLimit, CDegree and CDegreeSubSup each
 * serve two records, so their rows need an implied type to be told apart. Phant implies show: true
 * because unmarked writes nothing for true, and a missing Show has to come back as true.
 */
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
      unmarked(B.Grow, 'grow'),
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
      switchedOn(B.MaxDist, 'maxDist'),
      switchedOn(B.ObjDist, 'objDist'),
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
      unmarked(B.Show, 'show'),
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
  kind([C.SSubSup, C.SSubSupPr], CDegreeSubSup, [marked(B.AlnScr, 'alnScr')], [...base, [C.Sub, 1], [C.Sup, 2]], {
    type: codes.DEGREE_SubSup,
  }),
  kind([C.SSup, C.SSupPr], CDegree, [], [...base, [C.Sup, 1]], { type: codes.DEGREE_SUPERSCRIPT }),
];
/**
 * For reading: readArgumentInto looks up each record that it does not handle itself.
 */
export const kindByRecord = new Map(kinds.map((one) => [one.record, one]));

/**
 * Takes the first row whose class fits and, if the row implies a type, whose type equals that of
 * the element. A CLimit with LIMIT_UP fails the LimLow row and matches LimUpp. Rows that imply no
 * type compare null with null, so the type of a fraction plays no part. An element without a row
 * gives undefined despite the assertion, and writeElement would throw on destructuring it, so a
 * new class needs a row above.
 */
export const kindOf = (element: CMathBase): Kind =>
  kinds.find(
    ({ Class, implied }) =>
      element instanceof Class && (implied.type ?? null) === (implied.type === undefined ? null : typeOf(element)),
  )!;
/**
 * CMathBase does not promise a type, hence the cast. It is asked for only after the class has
 * matched a row that implies one.
 */
const typeOf = ({ Pr }: CMathBase): unknown => (Pr as { type?: number }).type;
