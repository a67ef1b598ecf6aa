/*
 * Handles the pointer from the press on a comment's icon to its release. Small movements are
 * ignored; beyond MOVE_DELTA the icon is drawn on the overlay at its new place. The comment itself
 * stays unchanged until the release, which calls either move or click.
 */
import { editor } from '../../common/base/globals.ts';
import type { DrawingObjectsController } from '../../common/interaction/DrawingObjectsController.ts';
import type { CAutoshapeTrack } from '../../common/interaction/overlay/CAutoshapeTrack.ts';
import { CDrawingControllerStateBase, MOVE_DELTA } from '../../common/interaction/states/controllerStates.ts';
import type { CMouseEventHandler } from '../../common/view/pointer/mouse.ts';
import type { SlideComment } from './slideComments.ts';

/**
 * The flags are added up: 1 for a comment without replies, 3 for one with them.
 */
const flagComment = 1;
const flagAnswered = 2;

/** What the icon of a comment says. */
export const flagsOf = ({ Data }: SlideComment): number => flagComment + (Data.m_aReplies.length ? flagAnswered : 0);

/** The icon of a comment was pressed: it follows the pointer, or the release opens it. */
export class CommentPress extends CDrawingControllerStateBase {
  private x: number;
  private y: number;
  private isMoved = false;

  constructor(
    controller: DrawingObjectsController,
    private readonly comment: SlideComment,
    private readonly startX: number,
    private readonly startY: number,
    private readonly move: (x: number, y: number) => void,
    private readonly click: () => void,
  ) {
    super(controller);
    this.x = comment.x;
    this.y = comment.y;
  }

  override onMouseMove(event: CMouseEventHandler, x: number, y: number, page: number): boolean {
    // The pointer is no longer held, so the release is made up for here.
    if (!event.IsLocked) return this.emulateMouseUp(event, x, y, page);
    const [dx, dy] = [x - this.startX, y - this.startY];
    // Once the drag has begun the threshold no longer counts, so the icon can be brought back
    // close to its start.
    if (!this.isMoved && Math.hypot(dx, dy) <= MOVE_DELTA) return true;
    // While reading, isMoved stays false, so the release still opens the comment.
    if (editor?.isReading) return true;
    this.isMoved = true;
    // Counted from the comment's own place and the whole way since the press: a comment at 10,
    // pressed at 12 with the pointer now at 20, is drawn at 18.
    this.x = this.comment.x + dx;
    this.y = this.comment.y + dy;
    this.drawingObjects.updateOverlay();
    return true;
  }

  override onMouseUp(): boolean {
    this.cancel();
    if (this.isMoved) this.move(this.x, this.y);
    else this.click();
    return true;
  }

  override draw(painter: CAutoshapeTrack): void {
    if (this.isMoved) painter.DrawPresentationComment(flagsOf(this.comment), this.x, this.y);
  }
}
