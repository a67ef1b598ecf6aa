/*
 * Maps the sources of a chart's numbers and texts between the model and the binary. The lists
 * build on one another: points go into caches, caches into references, and references or literal
 * data into the sources that a series uses. Members are written in the order of their declaration.
 * Categories may know several sources at once, so theirs pass through a filter that lets one of
 * them out.
 */
import { c_oserct } from '../../base/codes/binary/chartBinary.ts';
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
} from '../model/data.ts';
import type { CSeriesBase } from '../model/series.ts';
import {
  bareCount,
  count,
  each,
  field,
  type ItemField,
  type ItemForm,
  letters,
  listOf,
  numeralIfAny,
} from './ItemForm.ts';

// Where the numbers and the texts of a chart come from.

const T = c_oserct;

const stringPoint = listOf(() => new CStringPoint(), T.strval, { idx: bareCount, v: field('val', letters) });
export const strData = listOf(() => new CStrCache(), T.strdata, {
  ptCount: count,
  pt: each(
    ({ pts }) => pts,
    stringPoint,
    (into, point) => into.addPt(point),
  ),
});
export const strRef = listOf(() => new CStrRef(), T.strref, { f: letters, strCache: strData });

const numericPoint = listOf(() => new CNumericPoint(), T.numval, {
  v: field('val', numeralIfAny),
  idx: bareCount,
  formatCode: letters,
});
export const numData = listOf(() => new CNumLit(), T.numdata, {
  formatCode: letters,
  ptCount: count,
  pt: each(
    ({ pts }) => pts,
    numericPoint,
    (into, point) => {
      // A text that stands for "not available" leaves the point without a value, and such a point
      // is dropped. ptCount has an item of its own and is not lowered for it.
      if (point.val !== null) into.addPt(point);
    },
  ),
});
export const numRef = listOf(() => new CNumRef(), T.numref, { f: letters, numCache: numData });

const levels = listOf(() => new CMultiLvlStrCache(), T.multilvlstrdata, {
  ptCount: count,
  lvl: each(
    ({ lvl }) => lvl,
    strData,
    (into, level) => into.addLvl(level),
  ),
});
export const multiLvlStrRef = listOf(() => new CMultiLvlStrRef(), T.multilvlstrref, {
  f: letters,
  multiLvlStrCache: levels,
});

/**
 * The order is a ranking: where a category object has more than one source, the earliest name here
 * is the one written.
 */
const sources = ['multiLvlStrRef', 'numLit', 'numRef', 'strLit', 'strRef'] as const;
type Source = (typeof sources)[number];

/** What a file called numbers or texts is written as what its cells turned out to be. */
function asFound(from: CCat): CCat {
  const { calculatedRef: known } = from;
  if (!known) return from;
  const name: Source = known instanceof CNumRef ? 'numRef' : known instanceof CStrRef ? 'strRef' : 'multiLvlStrRef';
  // A fresh object holds the found reference alone, so the given one stays as it was and its other
  // sources cannot outrank the reference.
  return Object.assign(new CCat(), { [name]: known });
}

/** Of several sources the first is written. */
function source<Name extends Source>(name: Name, form: ItemForm<NonNullable<CCat[Name]>>): ItemField<CCat> {
  const plain = field<CCat, Name>(name, form);
  return {
    take: plain.take,
    give(writer, item, given) {
      const from = asFound(given);
      // Each of the five items asks this in turn. With numRef and strRef both set, the search
      // stops at numRef, and the strRef item writes nothing. Unset sources must be null: an
      // undefined one would win the search and then be skipped by the plain field.
      if (sources.find((one) => from[one] !== null) === name) plain.give(writer, item, from);
    },
  };
}
export const categories = listOf(() => new CCat(), T.axdatasource, {
  multiLvlStrRef: source('multiLvlStrRef', multiLvlStrRef),
  numLit: source('numLit', numData),
  numRef: source('numRef', numRef),
  strLit: source('strLit', strData),
  strRef: source('strRef', strRef),
});
export const values = listOf(() => new CYVal(), T.numdatasource, { numLit: numData, numRef });
export const plusMinus = listOf(() => new CMinusPlus(), T.numdatasource, { numLit: numData, numRef });
export const seriesText = listOf(() => new CTx(), T.sertx, { strRef, v: field('val', letters) });

export const labelsRange = listOf(() => new CDataLabelsRange(), T.datalabelsrange, { f: letters, strCache: strData });
/** What a series keeps of the extensions of files. */
export const chartFiltering = listOf<CSeriesBase, keyof typeof T.chartfiltering>(
  () => {
    // This list can only fill a series that exists, through readInto. Its number 1 keeps unknown
    // items apart from those of the series' own list: an unknown item 9 is kept as 256 + 9 = 265,
    // which a list numbered 0 passes over when it writes.
    throw new Error('a series is made by its chart');
  },
  T.chartfiltering,
  { datalabelsRange: labelsRange },
  1,
);
