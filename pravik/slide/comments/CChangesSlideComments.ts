/*
 * Keeps a slide's whole list of comments as the value of one history change. The base class gets
 * and sets the list through the methods here, and exchangeComments does the merging.
 */
import { historyitem_Slide_Comments } from '../../common/base/codes/historyItems.ts';
import { registerChange } from '../../common/history/changes/CChangesBase.ts';
import { CChangesMerged } from '../../common/history/changes/CChangesMerged.ts';
import type { Slide } from '../model/Slide.ts';
import { exchangeComments, type SlideComment, slideCommentList } from './slideComments.ts';

/** Comments of a slide have come, gone or changed. */
export class CChangesSlideComments extends CChangesMerged<Slide, readonly SlideComment[]> {
  protected readonly kind = slideCommentList;

  protected getValue(): readonly SlideComment[] {
    return this.Class.comments;
  }
  protected setValue(comments: readonly SlideComment[]): void {
    this.Class.takeComments(comments);
  }
  protected merge(
    all: readonly SlideComment[],
    old: readonly SlideComment[],
    now: readonly SlideComment[],
  ): readonly SlideComment[] {
    return exchangeComments(all, old, now);
  }
}
// Runs on loading, so that the class can be found by its code.
registerChange(historyitem_Slide_Comments, CChangesSlideComments);
