import type { EditorKeyEvent } from '../../../common/view/input/types.ts';
import type { CMouseEventHandler } from '../../../common/view/pointer/mouse.ts';
import type { CTable } from '../../table/CTable.ts';
import type { CDocument } from '../CDocument.ts';

/** What has the pointer for itself while it lasts: the document hands it every press, move and release. */
export interface PointerMode {
  down(event: CMouseEventHandler, x: number, y: number, page: number): void;
  move(event: CMouseEventHandler, x: number, y: number, page: number): void;
  up(event: CMouseEventHandler, x: number, y: number, page: number): void;
  /** Answers whether it used a key. */
  onKeyDown?(event: EditorKeyEvent): boolean;
  /** Ends it with nothing done. */
  cancel(): void;
  /** Of a tool that stays in the hand: leaves what has begun. */
  drop?(): void;
  /** It only lies in the hand: others may change the document. */
  readonly isResting?: boolean;
}

/** A border of a table is being dragged: from the press that took it to the release. */
export class BorderDragMode implements PointerMode {
  constructor(
    private readonly document: CDocument,
    private readonly table: CTable,
  ) {}

  down(): void {
    this.cancel();
  }

  move(_event: CMouseEventHandler, x: number, y: number, page: number): void {
    this.table.dragBorder(...this.document.toTarget(x, y), page);
  }

  up(_event: CMouseEventHandler, x: number, y: number, page: number): void {
    const { document } = this;
    document.pointerMode = null;
    if (!this.table.dropBorder(...document.toTarget(x, y), page)) document.placeCursor(x, y, page);
  }

  cancel(): void {
    this.document.pointerMode = null;
    this.table.releaseBorder();
  }
}
