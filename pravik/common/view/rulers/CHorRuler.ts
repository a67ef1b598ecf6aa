/*
 * Shows the horizontal measures of a page on a scale and turns drags on it into changes of the
 * document. Lengths are kept in millimetres; indents and tab stops count from the edges of the
 * text, cell or column, and are mirrored when the text runs from right to left. A press goes
 * through `grab`, which finds or creates what is held; `drag` then alters the fields of the ruler,
 * and `drop` hands the result to the document. The fields therefore run ahead of the document
 * during a drag. Painting compares all that is shown with the last time and skips the work when
 * nothing differs.
 */
import type { CDocument } from '../../../word/document/CDocument.ts';
import {
  historydescription_Document_SetDocumentMargin_Hor,
  historydescription_Document_SetParagraphIndentFromRulers,
  historydescription_Document_SetParagraphTabs,
  historydescription_Document_SetTableMarkup_Hor,
} from '../../base/codes/historyDescriptions.ts';
import {
  changestype_Document_SectPr,
  changestype_Paragraph_Properties,
  changestype_Table_Properties,
} from '../../base/codes/lockChecks.ts';
import { KweWord } from '../../base/namespaces.ts';
import { GlobalSkin } from '../../base/skin.ts';
import { g_dKoef_mm_to_pix } from '../../base/units.ts';
import { surfacesAge } from '../../fonts/surfaces.ts';
import type { CColumnsMarkup } from '../../graphics/CColumnsMarkup.ts';
import { markedTabs, paintMarks } from './horizontalMarks.ts';
import { bandSize, leastRoom, Ruler, type RulerPoint, type Span } from './Ruler.ts';
import { RULER_OBJECT_TYPE_COLUMNS, RULER_OBJECT_TYPE_TABLE } from './rulerCodes.ts';
import { RulerCorrectPosition } from './rulerScale.ts';

/** What is dragged. */
const MarginLeft = 1;
const MarginRight = 2;
/** The left indent alone: the first line stays. */
const IndentLeft = 3;
/** The whole paragraph. */
const IndentBox = 4;
const IndentFirst = 5;
const IndentRight = 6;
const Tab = 7;
const TableLine = 8;
/**
 * An inner side of a column; `DragTablePos` tells which one.
 */
const ColumnLine = 9;
/**
 * These share `dragIndent` and are written by `SetPrProperties`.
 */
const indents: readonly number[] = [IndentLeft, IndentBox, IndentFirst, IndentRight];

/** Where the scale begins, in millimetres from the upper edge. */
const bandTop = 1.9;
/**
 * The height of the whole ruler in millimetres. Presses below it set no tab stop, and a tab stop
 * dragged half a band further is taken off.
 */
const height = 8;
/** Lengths that differ by less are the same. */
const same = 0.001;
/** Half the width of a mark, and of what takes hold of a line. */
const [markReach, lineReach] = [1.1, 1];

/**
 * `FirstLine` is relative to `Left`, unlike `m_dIndentLeftFirst`: with `Left` 10 and a first line
 * that begins at 5, it is -5.
 */
interface RulerIndents {
  readonly Left: number;
  readonly FirstLine: number;
  readonly Right: number;
}

/** A tab stop; its place is counted from where the marks begin. */
export interface RulerTab {
  type: number;
  /**
   * In millimetres. It changes in place during a drag, so the list is in order again only after
   * `CorrectTabs`.
   */
  pos: number;
  leader: number;
}

/** The scale above the page: margins, indents and tab stops, the columns of the text and those of a table. */
export class CHorRuler extends Ruler {
  /**
   * Both margins are positions from the left edge of the page: 190 on a page 210 wide leaves a
   * margin of 20.
   */
  m_dMarginLeft = 20;
  m_dMarginRight = 190;
  /**
   * Counted from the edge where lines start, which is the right one when `m_bRtl` is set.
   */
  m_dIndentLeft = 0;
  /** Where the first line begins. */
  m_dIndentLeftFirst = 0;
  /**
   * Counted inwards from the edge opposite to the one where lines start.
   */
  m_dIndentRight = 0;
  m_bRtl = false;
  m_arrTabs: RulerTab[] = [];
  m_dMaxTab = 0;
  m_dDefaultTab = 12.5;
  m_oColumnMarkup: CColumnsMarkup | null = null;
  /**
   * The edges of the current cell or column, as positions on the page. `CalculateMargins` must run
   * after a change of the markup, or marks are placed by old edges.
   */
  TableMarginLeft = 0;
  TableMarginRight = 0;
  tableSprite: HTMLCanvasElement | null = null;
  /**
   * The value of `surfacesAge` when the tile was painted; another value now means that the tile
   * has to be painted again.
   */
  private spriteAge = surfacesAge;
  /** There is a paragraph at the cursor, which has marks. */
  hasMarks = false;
  /** The indents before they were dragged. */
  private before: RulerIndents = { Left: 0, FirstLine: 0, Right: 0 };
  /** The selected paragraphs have different tab stops, which are not shown: each keeps its own. */
  areTabsMixed = false;
  /** The tab stop that is dragged. */
  private tab: RulerTab | null = null;
  /**
   * The dragged tab stop is so far off the ruler that letting go now removes it.
   */
  private isTabOff = false;
  /** What the ruler was last shown from. */
  private blitted = '';
  /**
   * `BlitAttack` makes the next `BlitToMain` paint even if nothing differs; that call clears it.
   */
  readonly RepaintChecker = { BlitAttack: false };

  protected readonly isVertical = false;
  get length(): number {
    return this.m_oPage.width_mm;
  }
  protected get bandStart(): number {
    return Math.round(bandTop * g_dKoef_mm_to_pix * this.ratio);
  }

  // What it shows

  /** The edges that marks are counted from. */
  get edges(): Span {
    const isInner = this.m_oTableMarkup || this.m_oColumnMarkup;
    return isInner
      ? { from: this.TableMarginLeft, to: this.TableMarginRight }
      : { from: this.m_dMarginLeft, to: this.m_dMarginRight };
  }
  protected get origin(): number {
    return this.m_bRtl ? this.edges.to : this.edges.from;
  }
  /** A place of the page as marks count theirs, or back. */
  placeOf(position: number): number {
    // With edges at 20 and 190, the position 50 is the place 30, or 140 from right to left.
    return this.m_bRtl ? this.edges.to - position : position - this.edges.from;
  }
  /**
   * The exact inverse of `placeOf`, with the same edges.
   */
  positionOf(place: number): number {
    return this.m_bRtl ? this.edges.to - place : this.edges.from + place;
  }
  get rightMark(): number {
    // An indent of 10 between 20 and 190 puts the mark at 180, or at 30 from right to left.
    return this.m_bRtl ? this.edges.from + this.m_dIndentRight : this.edges.to - this.m_dIndentRight;
  }

  protected areas(): readonly Span[] {
    const { m_oTableMarkup: table, m_oColumnMarkup: columns } = this;
    if (table) {
      // Advances by a full cell at each step, so the margins of one cell don't shift the next.
      // With X 20, widths 50 and 60 and margins of 2, the areas are 22 to 68 and 72 to 128.
      let from = table.X;
      return table.Cols.map((width, index) => {
        const { Left = 0, Right = 0 } = table.Margins[index] ?? {};
        from += width;
        return { from: from - width + Left, to: from - Right };
      });
    }
    if (columns) return columns.getColumns();
    return [{ from: this.m_dMarginLeft, to: this.m_dMarginRight }];
  }

  protected lines(): readonly number[] {
    const { m_oTableMarkup: table, m_oColumnMarkup: columns } = this;
    if (columns) {
      const all = columns.getColumns();
      // The middle of each gap: columns from 20 to 95 and from 105 to 180 give 100. After the
      // `slice`, `index` points at the column before the gap.
      return all.slice(1).map(({ from }, index) => (all[index]!.to + from) / 2);
    }
    if (!table) return [];
    let place = table.X;
    // The outer borders count as well, so there is one line more than cells: X 20 with widths 50
    // and 60 gives 20, 70 and 130. `DragTablePos` is an index into this list.
    return [place, ...table.Cols.map((width) => (place += width))];
  }

  /** The edges of the text in the current cell or column. */
  CalculateMargins(): void {
    const { m_oTableMarkup: table, m_oColumnMarkup: columns } = this;
    if (this.CurrentObjectType === RULER_OBJECT_TYPE_TABLE && table) {
      // The left border of the current cell: the widths of the cells before it, added to X.
      const start = table.Cols.slice(0, table.CurCol).reduce((sum, width) => sum + width, table.X);
      const { Left = 0, Right = 0 } = table.Margins[table.CurCol] ?? {};
      this.TableMarginLeft = start + Left;
      this.TableMarginRight = start + (table.Cols[table.CurCol] ?? 0) - Right;
    } else if (this.CurrentObjectType === RULER_OBJECT_TYPE_COLUMNS && columns) {
      const all = columns.getColumns();
      // An index without a column falls back to the first one.
      const { from, to } = all[columns.CurCol] ?? all[0]!;
      this.TableMarginLeft = from;
      this.TableMarginRight = to;
      if (!columns.EqualWidth) columns.R = all.at(-1)!.to;
    }
  }

  /** What changed: 1 for any of the marks, and 2 more for the direction. */
  UpdateParaInd(
    paraInd?: {
      readonly Left?: number | undefined;
      readonly Right?: number | undefined;
      readonly FirstLine?: number | undefined;
    } | null,
    isRtl = false,
  ): number {
    if (!paraInd) return 0;
    const { Left = 0, Right = 0, FirstLine = 0 } = paraInd;
    // The first line becomes absolute here: `Left` 10 with `FirstLine` -5 is kept as 5.
    const wanted = { m_dIndentLeft: Left, m_dIndentLeftFirst: Left + FirstLine, m_dIndentRight: Right };
    let result = 0;
    for (const [name, value] of Object.entries(wanted) as [keyof typeof wanted, number][]) {
      // Tiny differences are dropped and the old value stays, so rounding alone doesn't report a
      // change.
      if (Math.abs(this[name] - value) <= same) continue;
      this[name] = value;
      result = 1;
    }
    if (this.m_bRtl === isRtl) return result;
    this.m_bRtl = isRtl;
    // A new direction mirrors all marks, so they count as changed even if no indent differs.
    return 3;
  }

  /** In their order, one for a place. */
  CorrectTabs(): void {
    // Sorting keeps the order of equals, so the earlier entry wins at a shared place: a tab stop
    // just added gives way to one that was there. Places must be exactly equal to count as the
    // same.
    this.m_arrTabs = this.m_arrTabs
      .toSorted((one, other) => one.pos - other.pos)
      .filter((tab, index, all) => tab.pos !== all[index - 1]?.pos);
    this.m_dMaxTab = this.m_arrTabs.at(-1)?.pos ?? 0;
  }

  // Painting

  CheckCanvas(): number {
    this.m_dZoom = this.m_oWordControl.m_nZoomValue / 100;
    const { ratio } = this;
    // Undefined means that the present tile still fits.
    this.tableSprite = this.DrawTablePict() ?? this.tableSprite;
    const dot = Math.round(ratio);
    const width = this.scale * this.length;
    // Leaves 5 dots on each side of the page, which `BlitToMain` subtracts again when it places
    // the canvas. The returned width is that of the page alone.
    this.fitCanvas(10 * dot + width + (ratio > 1 ? dot : 0), height * g_dKoef_mm_to_pix * ratio);
    return width;
  }

  /** The tile that marks the lines between cells and columns: a fine grid. Undefined where the present one does. */
  DrawTablePict(): HTMLCanvasElement | undefined {
    const { ratio } = this;
    // Ratios with a fraction from a half up get lines thinner than their gaps: 1.5 gives lines of
    // 1, gaps of 2 and a tile of 11 by 12, while 2 gives 2, 2 and 14 by 16.
    const isBroken = ratio % 1 >= 0.5;
    const [line, gap] = [isBroken ? Math.floor(ratio) : Math.round(ratio), Math.round(ratio)];
    const unit = ratio < 1 ? ratio : isBroken ? Math.floor(ratio) + 0.5 : Math.round(ratio);
    const width = Math.round(7 * unit);
    if (this.tableSprite?.width === width && this.spriteAge === surfacesAge) return undefined;
    this.spriteAge = surfacesAge;
    const tile = document.createElement('canvas');
    tile.width = width;
    tile.height = Math.round(8 * unit);
    const context = tile.getContext('2d')!;
    context.fillStyle = '#ffffff';
    context.fillRect(0, 0, tile.width, tile.height);
    context.fillStyle = '#808080';
    // At least 1, even when a small ratio rounds the gap to 0; otherwise the loop wouldn't end.
    const step = gap + Math.max(line, 1);
    // One loop draws both directions. The tile is higher than wide, and upright lines beyond its
    // width fall outside the canvas.
    for (let place = gap; place < tile.height; place += step) {
      context.fillRect(place, 0, Math.max(line, 1), tile.height);
      context.fillRect(0, place, tile.width, Math.max(line, 1));
    }
    return tile;
  }

  protected override paintLine(context: CanvasRenderingContext2D, at: number, start: number, band: number): void {
    const { tableSprite: tile } = this;
    // Centred on the line and in the band, at whole pixels so that the fine grid isn't blurred.
    if (tile) context.drawImage(tile, Math.round(at - tile.width / 2), Math.round(start + (band - tile.height) / 2));
  }

  /** Shows the ruler for a page that begins at a place of the view. */
  BlitToMain(left: number, _top: number, element: HTMLCanvasElement): void {
    // Has to come before the comparison: a new background needs showing even if the marks are the
    // same.
    const isNew = this.CreateBackground();
    const { m_dIndentLeft, m_dIndentLeftFirst, m_dIndentRight, m_bRtl, m_arrTabs, m_dDefaultTab, edges } = this;
    // From pixels of the view to those of the canvas.
    const offset = Math.round(left * this.ratio);
    const shown = [m_dIndentLeft, m_dIndentLeftFirst, m_dIndentRight, m_bRtl, m_arrTabs, m_dDefaultTab, edges];
    // Compared as text and not by reference, because a dragged tab stop changes inside the same
    // array.
    const key = JSON.stringify([offset, element.width, this.hasMarks, this.isTabOff, GlobalSkin.Type, ...shown]);
    if (!isNew && !this.RepaintChecker.BlitAttack && key === this.blitted) return;
    this.blitted = key;
    this.RepaintChecker.BlitAttack = false;
    const context = element.getContext('2d')!;
    context.clearRect(0, 0, element.width, element.height);
    // The same 5 dots that `CheckCanvas` adds on the left, so that the edge of the page lands on
    // `offset`.
    const edge = 5 * Math.round(this.ratio);
    if (this.m_oCanvas) context.drawImage(this.m_oCanvas, offset - edge, 0);
    if (this.hasMarks) paintMarks(context, this, offset, this.scale, this.bandStart, this.ratio);
  }

  /** The tab stops that are seen: one that is dragged away is gone. */
  get shownTabs(): readonly RulerTab[] {
    // Compared by identity, as another tab stop may have the same place while one is dragged
    // across it.
    return this.isTabOff ? this.m_arrTabs.filter((tab) => tab !== this.tab) : this.m_arrTabs;
  }

  // The pointer

  /** What can be dragged at a point. */
  CheckMouseType(x: number, y: number): number {
    const { m_oTableMarkup: table, m_oColumnMarkup: columns, edges } = this;
    const end = bandTop + bandSize;
    const isNear = (position: number, reach = markReach): boolean => Math.abs(x - position) < reach;
    if (this.hasMarks) {
      // The marks come before lines and margins: without indents they lie right on the margin and
      // would be out of reach otherwise. The upper half of the band belongs to the first line, the
      // lower half to the other indents.
      const isAbove = y < bandTop + bandSize / 2;
      if (isAbove && isNear(this.positionOf(this.m_dIndentLeftFirst))) return IndentFirst;
      // Below the band, the same place takes hold of the whole paragraph.
      if (!isAbove && isNear(this.positionOf(this.m_dIndentLeft))) return y > end ? IndentBox : IndentLeft;
      if (!isAbove && isNear(this.rightMark)) return IndentRight;
      // The search also stores what it finds: `dragTab` moves this object and `drop` may remove
      // it. Types without a mark are passed over.
      this.tab =
        this.m_arrTabs.find(({ type, pos }) => markedTabs.includes(type) && isNear(this.positionOf(pos))) ?? null;
      if (this.tab && x > edges.from && x < this.length) return Tab;
    }
    // From here on, things are held inside the band alone. The result 0 means that there is
    // nothing to drag.
    if (y < bandTop || y > end) return 0;
    const line = this.lines().findIndex((place) => isNear(place));
    if (table && line >= 0) return this.grabTableLine(line) ? TableLine : 0;
    // In a table, the margins of the page stay put.
    if (!this.IsCanMoveMargins || table) return 0;
    if (isNear(this.m_dMarginLeft, lineReach)) return MarginLeft;
    if (isNear(this.m_dMarginRight, lineReach)) return MarginRight;
    if (!columns) return 0;
    const sides = columns.getColumns().flatMap(({ from, to }) => [from, to]);
    // The outermost sides are left out, being handled as margins. With two columns, 0 is the end
    // of the first and 1 the start of the second; -1 means none.
    this.DragTablePos = sides.slice(1, -1).findIndex((place) => isNear(place, lineReach));
    return this.DragTablePos >= 0 ? ColumnLine : 0;
  }

  protected findHandle(along: number, across: number): number {
    return this.CheckMouseType(along, across);
  }

  protected grab(along: number, across: number): number {
    const type = this.CheckMouseType(along, across);
    // Must be noted before any drag, as `draggedIndents` measures against it.
    this.before = this.indents;
    const { from, to } = this.edges;
    const isOnText = along > from && along < to && across >= bandTop && across <= height;
    // A new tab stop needs a paragraph, a point between the edges and some distance from the lines
    // of cells and columns.
    if (type || !this.hasMarks || !isOnText || this.lines().some((line) => Math.abs(line - along) < markReach))
      return type;
    // A press beside all marks sets a tab stop.
    const pos = this.placeOf(RulerCorrectPosition(this, along, this.origin));
    this.tab = { type: this.m_oWordControl.m_nTabsType, pos, leader: 0 };
    this.m_arrTabs.push(this.tab);
    // The press alone is a change already. Without this, `drop` would return early and the new tab
    // stop wouldn't reach the document.
    this.SimpleChanges.IsSimple = false;
    return Tab;
  }

  protected drag({ along, across }: RulerPoint): void {
    const { DragType: type, edges } = this;
    if (indents.includes(type)) this.dragIndent(type, along);
    else if (type === Tab) this.dragTab(along, across);
    else if (type === MarginLeft || type === MarginRight) this.dragMargin(type, along);
    else if (type === TableLine) this.dragTableLine(along);
    else if (this.m_oColumnMarkup) {
      this.m_oColumnMarkup.moveLine(this.DragTablePos, RulerCorrectPosition(this, along, edges.from), leastRoom);
      this.CalculateMargins();
      const sides = this.m_oColumnMarkup.getColumns().flatMap(({ from, to }) => [from, to]);
      // Read again after the move, to show where the side ended up. The 1 makes up for the first
      // side, which `DragTablePos` doesn't count.
      this.showLine(sides[this.DragTablePos + 1]!);
    }
  }

  private get indents(): RulerIndents {
    const { m_dIndentLeft: Left, m_dIndentLeftFirst, m_dIndentRight: Right } = this;
    // Because the first line is kept as an absolute place, moving the left indent alone changes
    // `FirstLine` by the opposite amount.
    return { Left, FirstLine: m_dIndentLeftFirst - Left, Right };
  }
  /** Those that were dragged: the others may differ among the selected paragraphs, or come from their styles. */
  private get draggedIndents(): Partial<RulerIndents> {
    const { before, indents } = this;
    const sides = Object.keys(indents) as (keyof RulerIndents)[];
    // With `Left` 10 and `FirstLine` 0 before, dragging the left indent alone to 15 gives `Left`
    // 15 and `FirstLine` -5. Dragging the whole paragraph there gives `Left` alone.
    const dragged = sides.filter((side) => Math.abs(indents[side] - before[side]) > same);
    return Object.fromEntries(dragged.map((side) => [side, indents[side]]));
  }

  private dragIndent(type: number, along: number): void {
    const position = RulerCorrectPosition(this, along, this.origin);
    const width = this.edges.to - this.edges.from;
    // Marks stay on the page, and text keeps some room.
    const furthest = Math.max(0, width - leastRoom);
    // Negative, since an indent may reach past the text as far as the edge of the page: with the
    // edge at 20, down to -20.
    const least = -Math.max(0, this.m_bRtl ? this.length - this.edges.to : this.edges.from);
    const place = Math.max(least, this.placeOf(position));
    if (type === IndentRight) {
      // The one that reaches further in limits the right indent, so both the first line and the
      // rest keep their room.
      const other = Math.max(this.m_dIndentLeft, this.m_dIndentLeftFirst);
      // `place` counts from the starting edge: 160 of a width of 170 is a right indent of 10.
      this.m_dIndentRight = Math.min(width - place, furthest - other);
    } else {
      const wanted = Math.min(place, furthest - this.m_dIndentRight);
      // Has to run before `m_dIndentLeft` is set, as it needs the old value: with 10 and a first
      // line at 15, a move to 20 takes the first line to 25.
      if (type === IndentBox) this.m_dIndentLeftFirst += wanted - this.m_dIndentLeft;
      if (type === IndentFirst) this.m_dIndentLeftFirst = wanted;
      else this.m_dIndentLeft = wanted;
    }
    this.showLine(type === IndentRight ? this.rightMark : position);
    this.SetPrProperties(true);
  }

  private dragTab(along: number, across: number): void {
    const position = RulerCorrectPosition(this, along, this.origin);
    // More than half a band above or below the ruler. Coming back before the release keeps the tab
    // stop.
    this.isTabOff = across < -bandSize / 2 || across > height + bandSize / 2;
    // Alters the object that is in `m_arrTabs` too, so the next painting shows it at its new
    // place.
    this.tab!.pos = this.placeOf(this.within({ from: 0, to: this.length }, position));
    this.showLine(position);
  }

  private dragMargin(type: number, along: number): void {
    const position = RulerCorrectPosition(this, along);
    const { m_oColumnMarkup: columns } = this;
    const all = columns?.getColumns();
    const isLeft = type === MarginLeft;
    // Each margin stops `leastRoom` short of the far side of the column next to it; without
    // columns, the other margin takes that part.
    const limit: Span = isLeft
      ? { from: 0, to: (all?.[0]?.to ?? this.m_dMarginRight) - leastRoom }
      : { from: (all?.at(-1)?.from ?? this.m_dMarginLeft) + leastRoom, to: this.length };
    const place = this.within(limit, position);
    if (isLeft) this.m_dMarginLeft = place;
    else this.m_dMarginRight = place;
    // The markup has to follow before `CalculateMargins`, which reads the edges from it.
    columns?.moveEdge(isLeft, place);
    this.CalculateMargins();
    this.showLine(place);
  }

  private dragTableLine(along: number): void {
    const table = this.m_oTableMarkup!;
    const place = this.within(this.limits, RulerCorrectPosition(this, along, this.edges.from));
    // Measured from where the line is now, as earlier steps of the drag have already changed the
    // table.
    const shift = place - this.lines()[this.DragTablePos]!;
    if (this.DragTablePos === 0) table.X += shift;
    else table.Cols[this.DragTablePos - 1]! += shift;
    // The next cell gives what the one before gains, so later borders stay: X 20 with widths 50
    // and 60 and the line at 70 moved to 75 gives 55 and 55. The last border has no next cell, and
    // the table grows or shrinks.
    if (this.DragTablePos < table.Cols.length) table.Cols[this.DragTablePos]! -= shift;
    this.CalculateMargins();
    this.showLine(place);
  }

  protected drop(): void {
    const { DragType: type, tab } = this;
    // Done before the early return, and with the `tab` read above, since the field is cleared
    // next.
    if (this.isTabOff) this.m_arrTabs = this.m_arrTabs.filter((one) => one !== tab);
    this.isTabOff = false;
    this.tab = null;
    if (this.SimpleChanges.IsSimple) return;
    // With columns, a dragged margin goes to the document in their markup as well, where
    // `dragMargin` has put it.
    if (type === Tab) this.SetTabsProperties();
    else if (indents.includes(type)) this.SetPrProperties();
    else if (type === TableLine) this.SetTableProperties();
    else if (this.m_oColumnMarkup)
      this.m_oWordControl.m_oLogicDocument?.Update_ColumnsMarkupFromRuler(this.m_oColumnMarkup);
    else this.SetMarginProperties();
  }

  // The document

  private update(document: CDocument | null = this.m_oWordControl.m_oLogicDocument): void {
    document?.UpdateSelection();
    document?.UpdateInterface();
  }

  SetTabsProperties(): void {
    this.CorrectTabs();
    const tabs = new KweWord.CParaTabs();
    for (const { type, pos, leader } of this.m_arrTabs) tabs.Add(new KweWord.CParaTab(type, pos, leader));
    // With mixed tab stops, the list holds just what was set here. Adding it leaves each paragraph
    // its own, where setting would replace them.
    this.change(changestype_Paragraph_Properties, historydescription_Document_SetParagraphTabs, (document) =>
      this.areTabsMixed ? document.AddParagraphTabs(tabs) : document.SetParagraphTabs(tabs),
    );
    // After the change, since it depends on whether anything was changed.
    this.tellRefusal();
    this.update();
  }

  /** While an indent is dragged, each step takes the place of the one before. */
  SetPrProperties(isTemporary = false): void {
    // Reads the indents when it runs and not when it is made, so a delayed preview shows the
    // latest step.
    const set = (document: CDocument): unknown => document.SetParagraphIndent(this.draggedIndents);
    const { m_oLogicDocument: document } = this.m_oWordControl;
    if (!isTemporary) {
      // Marks that are back where they were leave the paragraph as it was.
      const change = Object.keys(this.draggedIndents).length ? set : () => {};
      this.change(changestype_Paragraph_Properties, historydescription_Document_SetParagraphIndentFromRulers, change);
      // Marks that are back in place asked for nothing, so there is no refusal to tell.
      if (change === set) this.tellRefusal();
      this.update();
    } else if (document?.IsDocumentEditor() && !this.isLocked(changestype_Paragraph_Properties))
      document.frames.delayRun(this, () => {
        // The drag may have ended before this runs; a preview then would come after the final
        // change.
        if (this.isBusy)
          document.previewChange(historydescription_Document_SetParagraphIndentFromRulers, () => set(document));
      });
  }

  /** A locked control keeps its paragraphs as they are. */
  private tellRefusal(): void {
    const { m_oLogicDocument: document } = this.m_oWordControl;
    if (!this.hasChanged && document?.isTextLocked()) document.tellLocked();
  }

  SetMarginProperties(): void {
    const { m_dMarginLeft: Left, m_dMarginRight: Right } = this;
    // `Right` is passed as a position from the left edge of the page, just as the field holds it.
    this.change(changestype_Document_SectPr, historydescription_Document_SetDocumentMargin_Hor, (document) =>
      document.SetDocumentMargin({ Left, Right }, true),
    );
    this.update();
  }

  SetTableProperties(): void {
    this.change(changestype_Table_Properties, historydescription_Document_SetTableMarkup_Hor, (document) =>
      this.applyTableMarkup(document),
    );
    this.update();
  }
}
