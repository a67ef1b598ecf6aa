/*
 * Shows, finds, adds, changes and removes the comments on the slides of a presentation. Changes
 * give the slide a new list within an edit, whereas commentMarks holds what is shown and which
 * comment is open. A press looks for the icon under the pointer and hands over to CommentPress,
 * which calls back to move the comment or open it. The interface hears of all this through calls
 * on the editor.
 */
import {
  historydescription_Document_AddComment,
  historydescription_Document_ChangeComment,
  historydescription_Document_RemoveComment,
} from '../../common/base/codes/historyDescriptions.ts';
import { editor } from '../../common/base/globals.ts';
import { methodsOf } from '../../common/base/methods.ts';
import type { CGraphicsBase } from '../../common/graphics/CGraphicsBase.ts';
import type { EditorKeyEvent } from '../../common/view/input/types.ts';
import { type CMouseEventHandler, global_mouseEvent } from '../../common/view/pointer/mouse.ts';
import type { ViewPoint } from '../../common/view/touch/types.ts';
import type { CCommentData } from '../../word/annotations/CCommentData.ts';
import type { CPresentation } from '../model/CPresentation.ts';
import type { Slide } from '../model/Slide.ts';
import { CommentPress, flagsOf } from './CommentPress.ts';
import { nameComment, SlideComment } from './slideComments.ts';

/** The side of a comment's icon in pixels, and how far around its middle a finger takes it. */
export const iconSize = 21;
const fingerReach = 22;
const backspace = 8;
const deleteKey = 46;

/** A comment with the slide that it stands on. */
export interface PlacedComment {
  readonly slide: Slide;
  readonly page: number;
  readonly comment: SlideComment;
}

/** Which comments are marked on the slides, and which one is looked at. */
export class CommentMarks {
  isShown = true;
  isWithSolved = false;
  currentId: string | null = null;
}

/** The comments of all slides. */
export const presentationComments = methodsOf<CPresentation>()({
  // Built anew at each call. The page is the index of the slide at that moment, so it shouldn't be
  // kept across changes to the slides.
  placedComments(): PlacedComment[] {
    return this.Slides.flatMap((slide, page) => slide.comments.map((comment) => ({ slide, page, comment })));
  },
  findComment(id: string | null): PlacedComment | null {
    return this.placedComments().find(({ comment }) => comment.Id === id) ?? null;
  },
  // Drawing and hit testing both use this list, so a hidden or filtered solved comment can't be
  // pressed either.
  seenComments(slide: Slide): SlideComment[] {
    const { isShown, isWithSolved } = this.commentMarks;
    return isShown ? slide.comments.filter(({ Data }) => isWithSolved || !Data.IsSolved()) : [];
  },

  drawComments(slide: Slide, graphics: CGraphicsBase): void {
    for (const comment of this.seenComments(slide))
      graphics.DrawPresentationComment?.(flagsOf(comment), comment.x, comment.y, iconSize, iconSize);
  },

  /** The comment whose icon lies under a point. */
  commentAt(event: Pick<CMouseEventHandler, 'isFinger'>, x: number, y: number, page: number): PlacedComment | null {
    const slide = this.Slides[page];
    const view = this.DrawingDocument;
    if (!slide || !view) return null;
    // A comment's x and y are the upper left corner of its icon, so half its side leads to the
    // middle. At 0.25 mm per dot, half is 2.625 mm, and a finger reaches 5.5 mm.
    const half = view.GetMMPerDot(iconSize / 2);
    const reach = event.isFinger ? view.GetMMPerDot(fingerReach) : half;
    // The larger of the two distances makes the sensitive area a square, like the icon.
    const distanceOf = (comment: SlideComment): number =>
      Math.max(Math.abs(x - comment.x - half), Math.abs(y - comment.y - half));
    // Where icons overlap the nearest middle wins; at equal distances the earlier comment in the
    // list does.
    const [comment] = this.seenComments(slide)
      .filter((one) => distanceOf(one) <= reach)
      .sort((one, other) => distanceOf(one) - distanceOf(other));
    return comment ? { slide, page, comment } : null;
  },

  isOnOpenComment(x: number, y: number, page: number): boolean {
    const placed = this.commentAt(global_mouseEvent, x, y, page);
    return placed !== null && placed.comment.Id === this.commentMarks.currentId;
  },

  /** A press on an icon shows what it says, or drags it; one elsewhere hides what is shown. */
  pressComment(event: CMouseEventHandler, x: number, y: number, page: number): boolean {
    const placed = this.commentAt(event, x, y, page);
    if (!placed) {
      // Asked first, so that presses elsewhere don't tell the interface to hide a comment when
      // none is open.
      if (this.commentMarks.currentId) this.showComment(null);
      return false;
    }
    this.leaveText();
    const { slide, comment } = placed;
    const { graphicObjects: controller } = slide;
    // Called on release after a drag. The comment is replaced by a moved one through
    // changeComment, not altered in place.
    const move = (left: number, top: number): void => {
      const { width, height } = slide.getSize();
      const size = this.DrawingDocument?.GetMMPerDot(iconSize) ?? 0;
      // Keeps the whole icon on the slide: with a width of 254 and an icon of 5, 252 becomes 249
      // and -3 becomes 0. Zero wins if the slide is smaller than the icon.
      const within = (value: number, end: number): number => Math.max(0, Math.min(value, end - size));
      this.changeComment(comment.Id, comment.movedTo(within(left, width), within(top, height)));
    };
    // From now on the slide's controller sends the pointer to this state, until the release
    // cancels it.
    controller.changeCurrentState(
      new CommentPress(controller, comment, x, y, move, () => this.showComment(comment.Id)),
    );
    return true;
  },

  /** The place of a new comment: by the selected drawing, else in the corner of the slide, beside those that are there. */
  placeOfNewComment(): { x: number; y: number } {
    const slide = this.Slides[this.CurPage];
    const step = this.DrawingDocument?.GetMMPerDot(iconSize) ?? 0;
    // Just the first selected drawing counts. Without one, both coordinates start at 0.
    const [drawing] = this.getGraphicController(this.CurPage)?.getSelectedArray() ?? [];
    const { width, height } = slide?.getSize() ?? { width: 0, height: 0 };
    let x = Math.max(0, Math.min(drawing?.bounds.x ?? 0, width - step));
    const y = Math.max(0, Math.min(drawing?.bounds.y ?? 0, height - step));
    // A place is taken when another icon starts less than half an icon away in both directions.
    // Without a view step is 0, nothing counts as taken, and the loop below can't run on forever.
    const isTaken = (): boolean =>
      slide?.comments.some((one) => Math.abs(one.x - x) < step / 2 && Math.abs(one.y - y) < step / 2) === true;
    // Goes right by one icon at a time while the next one still fits. With a width of 254 and a
    // step of 5, x moves on from 244 to 249 but no further. There the new icon may cover another
    // one.
    while (isTaken() && x + 2 * step <= width) x += step;
    return { x, y };
  },

  addSlideComment(data: CCommentData): SlideComment | null {
    const slide = this.Slides[this.CurPage];
    if (!slide) return null;
    const { x, y } = this.placeOfNewComment();
    nameComment(data, this.CommentAuthors);
    const comment = new SlideComment(data, x, y);
    // The result of the edit decides: if it isn't done, the caller gets null and not a comment
    // that stands on no slide.
    const isDone = this.edit(historydescription_Document_AddComment, () =>
      slide.setComments([...slide.comments, comment]),
    );
    return isDone ? comment : null;
  },
  changeComment(id: string, comment: SlideComment): void {
    this.changeComments(new Map([[id, comment]]));
  },
  /** As one step to undo. */
  changeComments(changed: ReadonlyMap<string, SlideComment>): void {
    // Slides without any of the comments are left out, and if none remains no edit is begun.
    const slides = this.Slides.filter(({ comments }) => comments.some(({ Id }) => changed.has(Id)));
    if (slides.length === 0) return;
    this.edit(historydescription_Document_ChangeComment, () => {
      // All slides are changed within a single edit. Comments whose id isn't in the map stay the
      // same objects.
      for (const slide of slides) slide.setComments(slide.comments.map((one) => changed.get(one.Id) ?? one));
    });
  },
  removeComments(ids: ReadonlySet<string>): void {
    const slides = this.Slides.filter(({ comments }) => comments.some(({ Id }) => ids.has(Id)));
    if (slides.length === 0) return;
    this.edit(historydescription_Document_RemoveComment, () => {
      for (const slide of slides) slide.setComments(slide.comments.filter(({ Id }) => !ids.has(Id)));
    });
    if (this.commentMarks.currentId && ids.has(this.commentMarks.currentId)) this.showComment(null);
  },

  /** Delete is for the comment that is looked at, unless there is something else to delete. Others know who may do that. */
  removeShownComment({ keyCode }: EditorKeyEvent): boolean {
    const { currentId } = this.commentMarks;
    // A text with the cursor, or drawings that the controller reports, take the key first.
    const isOther = this.targetContent !== null || this.getGraphicController(this.CurPage)?.hasDrawings() === true;
    // False leaves the key to other handlers.
    if (!currentId || isOther || (keyCode !== backspace && keyCode !== deleteKey)) return false;
    // Nothing is removed here: the editor gets an event with the id, and removeComments is a
    // separate call.
    editor?.sendEvent('kwe_onDeleteComment', currentId);
    return true;
  },

  /** Has the interface show a comment beside its icon, or none. */
  showComment(id: string | null): void {
    const placed = this.findComment(id);
    // An id that no slide has any more is stored as null, so currentId doesn't point to a comment
    // that is gone.
    this.commentMarks.currentId = placed?.comment.Id ?? null;
    const place = placed && this.placeBesideComment(placed);
    if (placed && place) editor?.sync_ShowComment?.([placed.comment.Id], place.X, place.Y);
    else editor?.sync_HideComment?.();
  },
  /** In pixels of the window. */
  placeBesideComment({
    comment: { x, y },
    page,
  }: Pick<PlacedComment, 'page'> & { comment: { x: number; y: number } }): ViewPoint | undefined {
    const view = this.DrawingDocument;
    // The point is at the right edge of the icon, level with its top.
    return view?.ConvertCoordsToCursorWR(x + view.GetMMPerDot(iconSize), y, page);
  },

  /** Others' comments come, too. */
  tellChangedComments(): void {
    editor?.tellComments?.();
  },

  /** The slides have moved in their view. */
  Viewer_OnChangePosition(): void {
    const placed = this.findComment(this.commentMarks.currentId);
    const place = placed && this.placeBesideComment(placed);
    // Just an open comment needs a new place, but the editor is told of the moved view in either
    // case.
    if (placed && place) editor?.sync_UpdateCommentPosition?.(placed.comment.Id, place.X, place.Y);
    editor?.sync_DocumentPlaceChanged?.();
  },
});
