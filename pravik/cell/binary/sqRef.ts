import { converted } from '../../word/binary/ItemList.ts';
import type { Range } from '../base/Range.ts';
import { g_oRangeCache, getSqRefString } from '../base/rangeCache.ts';

/** A list of ranges with blanks between them. */
export const sqRef = converted<Range[]>({
  wire: 'text',
  read: (list: string) => g_oRangeCache.getRangesFromSqRef(list),
  write: getSqRefString,
});
