/*
 * Draws a slicer on a sheet and tells which of its points are controls. Painting and hit tests
 * both start from `shown`, which finds the slicer by the frame's name and describes it afresh from
 * its record, cache and style. `partsOf` lays that description out with `state`, which lives on
 * the drawing and which the pointer code changes in place. Loading the module also registers the
 * class, so that stored drawings can be made again.
 */
import { GraphicFrameChild } from '../../common/base/codes/binary/presentationBinary.ts';
import { historyitem_type_SlicerView } from '../../common/base/codes/objectTypes.ts';
import { registerObjectClass } from '../../common/base/ids/objectClasses.ts';
import type { CGraphicsBase } from '../../common/graphics/CGraphicsBase.ts';
import { keptFrame, registerFrameKind } from '../../common/shapes/binary/objectRecords.ts';
import type { Box } from '../view/SheetMetrics.ts';
import {
  drawSlicer,
  headerHeight,
  isFiltered,
  type PassingState,
  partsOfSlicer,
  type ShownSlicer,
  type SlicerParts,
} from './drawSlicer.ts';
import { FilterFrame } from './FilterFrame.ts';
import { contentOf, slicerNamed } from './slicerFace.ts';
import { leastRowHeight } from './slicerRecords.ts';
import { slicerStylesOf } from './slicerStyles.ts';

const usualRowHeight = 6.35;
/** The frame itself is for taking hold of the drawing. */
const edge = 0.8;

/** A slicer among the drawings of a sheet: buttons, each of which shows one value alone. */
export class CSlicer extends FilterFrame {
  protected readonly children = [GraphicFrameChild.Slicer, GraphicFrameChild.SlicerExtension];
  /**
   * A negative scroll means that no place is known yet: the first read of `shown` that finds the
   * slicer sets it from the start item.
   */
  readonly state: PassingState = { scroll: -1, isMultiple: false, hovered: null };

  override getObjectType(): number {
    return historyitem_type_SlicerView;
  }
  override getTypeName(): string {
    return 'Slicer';
  }

  /** What it shows now; null where the sheet has no such slicer. */
  get shown(): ShownSlicer | null {
    const { sheet, state } = this;
    const own = sheet && slicerNamed(sheet, this.name);
    if (!own) return null;
    const { slicer, cache } = own;
    // At least one, since the start item is divided by it: item 7 in 2 columns lies in row 3, so
    // the scroll begins at 3 row heights.
    const columns = Math.max(1, slicer.columnCount ?? 1);
    const rowHeight = Math.max(leastRowHeight, slicer.rowHeight ?? usualRowHeight);
    // Where somebody has left it.
    if (state.scroll < 0) state.scroll = Math.floor((slicer.startItem ?? 0) / columns) * rowHeight;
    return {
      ...contentOf(sheet.workbook, cache),
      caption: slicer.caption ?? slicer.name,
      hasHeader: slicer.showCaption !== false,
      columns,
      rowHeight,
      look: slicerStylesOf(sheet.workbook).get(slicer.style),
    };
  }

  protected paint(graphics: CGraphicsBase, size: Box): boolean {
    const { shown } = this;
    if (shown) drawSlicer(graphics, shown, this.state, size);
    return shown !== null;
  }

  override hasButtonAt(x: number, y: number): boolean {
    // A frame without an inverse matrix gives -1, -1 here, which fails the test below.
    const [left, top] = this.pointIn(x, y);
    const isWithin = left > edge && top > 0 && left < this.extX - edge && top < this.extY - edge;
    const { shown } = isWithin ? this : { shown: null };
    if (!shown) return false;
    const { several, clear, buttons, bar } = this.partsOf(shown);
    const isIn = (box: Box): boolean => left >= box.x && left < box.x + box.w && top >= box.y && top < box.y + box.h;
    if (bar && isIn(bar.track)) return true;
    if (!shown.isUsable) return false;
    // The strip at the top right, from just left of the icon for several choices on. Within it
    // that icon answers whenever the slicer is usable, the clearing one only while something is
    // filtered.
    const isOnIcon = several !== null && clear !== null && top < headerHeight && left >= several.x - 0.6;
    return isOnIcon ? isFiltered(shown.buttons) || left < clear.x : buttons.some(({ box }) => isIn(box));
  }

  partsOf(shown: ShownSlicer): SlicerParts {
    return partsOfSlicer(shown, this.state, { w: this.extX, h: this.extY });
  }
}

registerObjectClass(historyitem_type_SlicerView, () => new CSlicer());
// Files may name a slicer in either record, so both lead to the same class.
for (const child of [GraphicFrameChild.Slicer, GraphicFrameChild.SlicerExtension])
  registerFrameKind({
    child,
    objectType: historyitem_type_SlicerView,
    form: keptFrame(() => new CSlicer()),
  });
