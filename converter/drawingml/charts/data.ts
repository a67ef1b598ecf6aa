import { c_oserct, c_oserct_chartFiltering } from '#pravik/common/base/codes/binary/chartBinary.ts';
import { items } from '#pravik/common/base/memory/itemFraming.ts';
import { attribute, group, List } from '../../binary/List.ts';
import { countUpTo, text } from '../../xml/scalars.ts';
import { extension, letters, list, listOf, type Member, membersOf, words, worth } from './members.ts';

// Where the names and numbers of a chart come from: a place in its workbook, with what stood there last, or they
// themselves.

const T = c_oserct;

/** A sheet has no more rows, whatever a file says. */
const place = countUpTo(1_048_576);
const count = worth(place);

const stringPoint = new List(items, [attribute('idx', T.strval.idx, place), ...membersOf(T.strval, { v: letters })]);
const strings = listOf(T.strdata, { ptCount: count, pt: list(stringPoint) });
const stringReference = listOf(T.strref, { f: letters, strCache: list(strings) });

const numberPoint = new List(items, [
  attribute('idx', T.numval.idx, place),
  attribute('formatCode', T.numval.formatCode, text),
  ...membersOf(T.numval, { v: letters }),
]);
const numbers = listOf(T.numdata, { formatCode: letters, ptCount: count, pt: list(numberPoint) });
const numberReference = listOf(T.numref, { f: letters, numCache: list(numbers) });

/** All levels have the same number of places: other programs refuse files that say it of each. */
const ofAllLevels: Member = (name, item) => ({
  items: [item],
  elements: [name],
  encode(_out, _framing, from) {
    from.isValue = true;
  },
  decode: () => undefined,
});
const level = listOf(T.strdata, { ptCount: ofAllLevels, pt: list(stringPoint) });
const levels = listOf(T.multilvlstrdata, { ptCount: count, lvl: list(level) });
const levelsReference = listOf(T.multilvlstrref, { f: letters, multiLvlStrCache: list(levels) });

/** The categories of a series, or the places of its points along the first axis. */
export const categories = list(
  listOf(T.axdatasource, {
    multiLvlStrRef: list(levelsReference),
    numRef: list(numberReference),
    numLit: list(numbers),
    strRef: list(stringReference),
    strLit: list(strings),
  }),
);
export const values = list(listOf(T.numdatasource, { numRef: list(numberReference), numLit: list(numbers) }));
export const seriesName = list(listOf(T.sertx, { strRef: list(stringReference), v: letters }));
export const chartText = list(listOf(T.tx, { strRef: list(stringReference), rich: words }));

const range = new List(items, [
  ...membersOf(T.datalabelsrange, { f: letters }, 'c15'),
  group('c15:dlblRangeCache', T.datalabelsrange.strCache, strings),
]);
/** The texts that labels can show in place of values. */
export const labelRange = extension(
  '{02D57815-91ED-43cb-92C2-25804820EDAC}',
  listOf(T.chartfiltering, { datalabelsRange: list(range) }, 'c15'),
)('', c_oserct_chartFiltering);
