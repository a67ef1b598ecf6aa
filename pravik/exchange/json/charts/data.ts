/*
 * Describes how the numbers and texts behind a chart are stored as JSON: literal values,
 * references with the values last seen, and the formulas of extended charts. The tables build on
 * each other from the inside out, from a point to a cache, from a cache to a reference, and from
 * references to the categories, values and names that series use. Since they are constants that
 * refer to one another directly, a table has to stand above those that use it.
 */
import { st_formuladirection } from '../../../common/base/codes/binary/chartBinary.ts';
import {
  CCat,
  CDataLabelsRange,
  CMinusPlus,
  CMultiLvlStrCache,
  CMultiLvlStrRef,
  CNumericPoint,
  CNumLit,
  CNumRef,
  CStrCache,
  CStringPoint,
  CStrRef,
  CTx,
  CYVal,
} from '../../../common/charts/model/data.ts';
import { CFormula, CTextData } from '../../../common/charts/model/extendedData.ts';
import { number, rowsOf, text, words } from '../base/node.ts';
import { chartNode, partsOf, unlessUnset } from './chartNode.ts';

// Where the numbers and texts of a chart come from, and what they were last.

const numericPoint = rowsOf<CNumericPoint>();
/**
 * The key `v` holds the property `val`; the first name given to a row is the one in the JSON, the
 * second the one in the model.
 */
const numberPoint = chartNode(
  () => new CNumericPoint(),
  [
    numericPoint('v', 'val', number),
    numericPoint('formatCode', 'formatCode', text),
    numericPoint('idx', 'idx', number),
  ],
);
const numLit = rowsOf<CNumLit>();
/**
 * Serves both as a literal and as the cache of a reference. ptCount is a value of its own and is
 * not worked out from the points: with ptCount 5 and points at idx 0 and 3, `pts` has two items
 * and the count stays 5.
 */
export const numbers = chartNode(
  () => new CNumLit(),
  [
    numLit('formatCode', 'formatCode', text),
    partsOf<CNumLit>()('pt', 'pts', numberPoint),
    numLit('ptCount', 'ptCount', number),
    unlessUnset(numLit('name', 'name', text)),
  ],
);

const stringPoint = rowsOf<CStringPoint>();
const textPoint = chartNode(
  () => new CStringPoint(),
  [stringPoint('v', 'val', text), stringPoint('idx', 'idx', number)],
);
const strCache = rowsOf<CStrCache>();
/**
 * The counterpart of `numbers` for texts, without a format code.
 */
export const strings = chartNode(
  () => new CStrCache(),
  [
    partsOf<CStrCache>()('pt', 'pts', textPoint),
    strCache('ptCount', 'ptCount', number),
    unlessUnset(strCache('name', 'name', text)),
  ],
);
const levels = rowsOf<CMultiLvlStrCache>();
/**
 * Each level is a full text cache with its own ptCount, beside the ptCount of the whole.
 */
const levelCache = chartNode(
  () => new CMultiLvlStrCache(),
  [partsOf<CMultiLvlStrCache>()('lvl', 'lvl', strings), levels('ptCount', 'ptCount', number)],
);

const numRef = rowsOf<CNumRef>();
const numberReference = chartNode(
  () => new CNumRef(),
  [numRef('f', 'f', text), numRef('numCache', 'numCache', numbers)],
);
const strRef = rowsOf<CStrRef>();
export const stringReference = chartNode(
  () => new CStrRef(),
  [strRef('f', 'f', text), strRef('strCache', 'strCache', strings)],
);
const levelRef = rowsOf<CMultiLvlStrRef>();
const levelReference = chartNode(
  () => new CMultiLvlStrRef(),
  [levelRef('f', 'f', text), levelRef('multiLvlStrCache', 'multiLvlStrCache', levelCache)],
);

const cat = rowsOf<CCat>();
/**
 * Nothing here makes the five sources exclude each other: whichever keys have a value are read
 * into the model.
 */
export const categories = chartNode(
  () => new CCat(),
  [
    cat('multiLvlStrRef', 'multiLvlStrRef', levelReference),
    cat('numLit', 'numLit', numbers),
    cat('numRef', 'numRef', numberReference),
    cat('strLit', 'strLit', strings),
    cat('strRef', 'strRef', stringReference),
  ],
);
const yVal = rowsOf<CYVal>();
/**
 * Unlike categories, values have no text sources, so a strRef in the JSON has no row to take it.
 */
export const values = chartNode(
  () => new CYVal(),
  [yVal('numLit', 'numLit', numbers), yVal('numRef', 'numRef', numberReference)],
);
const reach = rowsOf<CMinusPlus>();
export const minusPlus = chartNode(
  () => new CMinusPlus(),
  [reach('numLit', 'numLit', numbers), reach('numRef', 'numRef', numberReference)],
);
const tx = rowsOf<CTx>();
/**
 * A name comes from a cell through strRef or stands as fixed text under `v`.
 */
export const seriesText = chartNode(() => new CTx(), [tx('strRef', 'strRef', stringReference), tx('v', 'val', text)]);
const range = rowsOf<CDataLabelsRange>();
export const labelsRange = chartNode(
  () => new CDataLabelsRange(),
  [range('f', 'f', text), range('strCache', 'strCache', strings)],
);

// In charts of newer programs

const cells = rowsOf<CFormula>();
export const formula = chartNode(
  () => new CFormula(),
  [cells('content', 'content', text), cells('dir', 'dir', words(st_formuladirection))],
);
const ofCell = rowsOf<CTextData>();
export const textData = chartNode(() => new CTextData(), [ofCell('f', 'f', formula), ofCell('v', 'v', text)]);
