import { bool, double, given, list, long, nested } from '../../common/base/records/kinds.ts';
import type { FieldKind } from '../../common/base/records/record.ts';
import { wordRecord } from '../../common/base/records/wordRecord.ts';

/** The gap between columns where a file names none: half an inch. */
const defaultSpace = 12.7;
/** No page shows more. A count beyond it comes from a damaged file, and must not keep the layout busy. */
const mostColumns = 100;
const narrowest = 0.3;

/** One of the columns that have widths of their own. */
export class SectionColumn extends wordRecord({
  W: given(double, () => 0),
  /** The gap behind it. */
  Space: given(double, () => 0),
}) {
  static of(width: number, space: number): SectionColumn {
    const column = new SectionColumn();
    column.W = width;
    column.Space = space;
    return column;
  }
}

const columns: FieldKind<SectionColumn[]> = list(nested(() => SectionColumn));

/** The columns of a section. */
export class SectionColumns extends wordRecord({
  EqualWidth: given(bool, () => true),
  /** How many columns of equal width there are. */
  Num: given(long, () => 1),
  /** The gap between columns of equal width. */
  Space: given(double, () => defaultSpace),
  /** A line stands between the columns. */
  Sep: given(bool, () => false),
  /** The columns that have widths of their own. */
  Cols: given(columns, () => []),
}) {
  GetCount(): number {
    return Math.min(Math.max(this.EqualWidth ? this.Num : this.Cols.length, 1), mostColumns);
  }

  /** The width and the gap of columns that share a width evenly. Where the gaps leave no room, they shrink. */
  GetEqual(total: number): { W: number; Space: number } {
    const count = this.GetCount();
    const width = (total - this.Space * (count - 1)) / count;
    if (width >= 0) return { W: width, Space: this.Space };
    const rest = total - narrowest * count;
    return { W: narrowest, Space: rest > 0 && count > 1 ? rest / (count - 1) : 0 };
  }
}

export { columns as sectionColumnList };
