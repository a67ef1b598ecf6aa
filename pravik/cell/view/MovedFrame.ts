import type { Range } from '../base/Range.ts';
import type { Worksheet } from '../sheet/Worksheet.ts';
import { accent, type GridMark } from './GridMark.ts';
import type { WorkbookView } from './WorkbookView.ts';

/** Cells that wait to be moved. */
export interface CutCells {
  readonly sheet: Worksheet;
  readonly range: Range;
}

const dashes = [5, 3];

/** Frames the cells that were cut, and the place to which a block is dragged. */
export class MovedFrame implements GridMark {
  /** They stay where they are until somebody pastes them. Any other edit ends that. */
  cut: CutCells | null = null;
  private target: Range | null = null;
  /** The cells that a document around the workbook shows, while somebody chooses them. */
  private size: CutCells | null = null;

  constructor(private readonly view: WorkbookView) {}

  showCut(cut: CutCells | null): void {
    if (cut === this.cut) return;
    this.cut = cut;
    this.view.requestPaint();
  }

  showTarget(target: Range | null): void {
    this.target = target;
    this.view.requestPaint();
  }

  showSize(size: CutCells | null): void {
    if (!size && !this.size) return;
    this.size = size;
    this.view.requestPaint();
  }

  paint(context: CanvasRenderingContext2D): void {
    const { view, cut, target, size } = this;
    const ranges = [...[cut, size].map((one) => (one?.sheet === view.sheet ? one?.range : null)), target];
    context.strokeStyle = accent;
    context.lineWidth = 2;
    context.setLineDash(dashes);
    view.paintInPanes(context, (boxOf) => {
      for (const range of ranges) {
        const box = range && boxOf(range);
        if (box) context.strokeRect(box.x, box.y, box.w - 1, box.h - 1);
      }
    });
  }
}
