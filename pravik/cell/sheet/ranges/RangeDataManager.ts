import { DataIntervalTree2D } from '../../../common/intervals/DataIntervalTree.ts';
import { CellBase } from '../../base/CellBase.ts';
import { gc_nMaxCol0, gc_nMaxRow0 } from '../../base/limits.ts';
import { Range } from '../../base/Range.ts';
import { g_oRangeCache } from '../../base/rangeCache.ts';

export interface RangeDataElement<T> {
  bbox: Range;
  data: T;
}

/** The cells that move when others are inserted or removed at a place, and those themselves. */
export function shiftGetBBox(bbox: Range, bHor: boolean): Range {
  return bHor ? new Range(bbox.c1, bbox.r1, gc_nMaxCol0, bbox.r2) : new Range(bbox.c1, bbox.r1, bbox.c2, gc_nMaxRow0);
}

/** Hears of a change: what the element is afterwards, or null where it went. */
export type RangeDataListener<T> = (before: RangeDataElement<T> | null, after: RangeDataElement<T> | null) => void;

/** Data of rectangles of a sheet, such as merged cells and links. */
export class RangeDataManager<T> {
  /** References as the file gave them, until somebody asks for one. A file gets them back as they were. */
  initData: readonly string[] | null = null;
  private tree = new DataIntervalTree2D<RangeDataElement<T>>();
  private readonly elements = new Set<RangeDataElement<T>>();
  private readonly dataOf: (bbox: Range) => T;
  private readonly onChange: RangeDataListener<T>;

  constructor(
    dataOf: (bbox: Range) => T,
    onChange: RangeDataListener<T>,
    /** Whether what is left of a rectangle still counts, be it that some cells were removed or that others have moved away. */
    private readonly isWorthKeeping: (bbox: Range, isTorn: boolean) => boolean = () => true,
  ) {
    this.dataOf = dataOf;
    this.onChange = onChange;
  }

  _delayedInit(): void {
    const { initData } = this;
    if (!initData) return;
    this.initData = null;
    for (const text of initData) {
      const bbox = g_oRangeCache.getKweRange(text);
      if (bbox) this.insert({ bbox, data: this.dataOf(bbox) });
    }
  }

  private insert(element: RangeDataElement<T>): void {
    this.tree.insert(element.bbox, element);
    this.elements.add(element);
  }

  private take(element: RangeDataElement<T>): void {
    this.tree.remove(element.bbox, element);
    this.elements.delete(element);
  }

  add(bbox: Range, data: T = this.dataOf(bbox)): RangeDataElement<T> {
    this._delayedInit();
    const element = { bbox, data };
    this.insert(element);
    this.onChange(null, element);
    return element;
  }

  replace(element: RangeDataElement<T>, next: RangeDataElement<T>): void {
    this.take(element);
    this.insert(next);
    this.onChange(element, next);
  }

  removeElement(element: RangeDataElement<T>): void {
    if (!this.elements.has(element)) return;
    this.take(element);
    this.onChange(element, null);
  }

  /** Removes what lies within a range or, with the flag, all that meets it. */
  remove(bbox: Range, withOuter = false): void {
    const { all, inner } = this.get(bbox);
    for (const element of withOuter ? all : inner) this.removeElement(element);
  }

  get(bbox: Range): { all: RangeDataElement<T>[]; inner: RangeDataElement<T>[]; outer: RangeDataElement<T>[] } {
    this._delayedInit();
    const all: RangeDataElement<T>[] = [];
    const inner: RangeDataElement<T>[] = [];
    const outer: RangeDataElement<T>[] = [];
    for (const { data: element } of this.tree.searchNodes(bbox)) {
      if (!element.bbox.isIntersect(bbox)) continue;
      all.push(element);
      (bbox.containsRange(element.bbox) ? inner : outer).push(element);
    }
    return { all, inner, outer };
  }

  /** What there is within a range, as far as it lies there. */
  within(bbox: Range): RangeDataElement<T>[] {
    return this.get(bbox).all.map((element) => ({ bbox: element.bbox.intersectionSimple(bbox)!, data: element.data }));
  }

  /** Lets elements end at the edges of a range: those that reach beyond it become several. Answers the ones within. */
  cut(bbox: Range): RangeDataElement<T>[] {
    for (const element of this.get(bbox).outer) {
      const { bbox: whole, data } = element;
      this.replace(element, { bbox: whole.intersectionSimple(bbox)!, data });
      for (const part of bbox.difference(whole)) this.add(part, data);
    }
    return this.get(bbox).inner;
  }

  getAny(bbox: Range): RangeDataElement<T> | null {
    this._delayedInit();
    return this.elements.size === 0 ? null : this.tree.searchAny(bbox);
  }

  getByCell(row: number, col: number): RangeDataElement<T> | null {
    this._delayedInit();
    if (this.elements.size === 0) return null;
    return this.tree.searchAny({ r1: row, r2: row, c1: col, c2: col });
  }

  getAll(): RangeDataElement<T>[] {
    this._delayedInit();
    return [...this.elements];
  }

  getCount(): number {
    return this.initData?.length ?? this.elements.size;
  }

  /** What moves when cells are inserted or removed. */
  shiftGet(bbox: Range, bHor: boolean): { elems: RangeDataElement<T>[] } {
    return { elems: this.get(shiftGetBBox(bbox, bHor)).all };
  }

  /** Follows cells that are inserted (`bAdd`) or removed. */
  shift(bbox: Range, bAdd: boolean, bHor: boolean, oGetRes = this.shiftGet(bbox, bHor)): void {
    const sign = bAdd ? 1 : -1;
    const offset = bHor ? new CellBase(0, sign * bbox.getWidth()) : new CellBase(sign * bbox.getHeight(), 0);
    for (const element of oGetRes.elems) {
      const parts = bbox.partsAfterShift(element.bbox, offset);
      if (parts[0] === element.bbox) continue;
      const isTorn = !bbox.isIntersectForShift(element.bbox, offset);
      const [first, ...others] = parts.filter((part) => this.isWorthKeeping(part, isTorn));
      this.take(element);
      const after = first ? { bbox: first, data: element.data } : null;
      if (after) this.insert(after);
      this.onChange(element, after);
      for (const part of others) this.add(part, element.data);
    }
  }

  /** Puts the elements of a moved range where it goes. */
  move(from: Range, offset: CellBase): void {
    for (const element of this.get(from).inner) {
      const bbox = element.bbox.clone();
      bbox.setOffset(offset);
      this.replace(element, { bbox, data: element.data });
    }
  }
}
