/*
 * Takes a snapshot of where a content and its elements were laid out, and puts one back later, so
 * that the same text can change between several layouts.
 */
import { methodsOf } from '../../common/base/methods.ts';
import type { CDocumentContent } from './CDocumentContent.ts';

export type SavedContentLayout = Pick<
  CDocumentContent,
  'X' | 'Y' | 'XLimit' | 'YLimit' | 'StartPage' | 'StartColumn' | 'Pages' | 'ClipInfo' | 'Recalculated'
> & { Content: object[] };

/** The layout of a text as a whole: a header has one for each page that shows it. */
export const contentSavedLayout = methodsOf<CDocumentContent>()({
  SaveRecalculateObject(): SavedContentLayout {
    const { X, Y, XLimit, YLimit, StartPage, StartColumn, Recalculated } = this;
    const Content = this.Content.map((element) => element.SaveRecalculateObject());
    // Both lists are copied, here and when loading, so that pages added by a later layout do not
    // end up in the snapshot. The page records themselves are shared.
    const [Pages, ClipInfo] = [[...this.Pages], [...this.ClipInfo]];
    return { X, Y, XLimit, YLimit, StartPage, StartColumn, Recalculated, Pages, ClipInfo, Content };
  },

  // States go to elements by index, so the content must hold the same elements in the same order
  // as when it was saved. An element without a state keeps the layout it has.
  LoadRecalculateObject({ Content, Pages, ClipInfo, ...own }: SavedContentLayout): void {
    Object.assign(this, own);
    this.Pages = [...Pages];
    this.ClipInfo = [...ClipInfo];
    this.Content.forEach((element, index) => {
      const state = Content[index];
      if (state) element.LoadRecalculateObject(state);
    });
  },
});
