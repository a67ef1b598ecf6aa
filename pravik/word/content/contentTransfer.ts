import { methodsOf } from '../../common/base/methods.ts';
import { selectionflag_Common } from '../document/elementTypes.ts';
import { CSelectedContent } from '../transfer/CSelectedContent.ts';
import type { CDocumentContentBase } from './CDocumentContentBase.ts';

export const contentTransfer = methodsOf<CDocumentContentBase>()({
  /** Copies what is selected, for another place. */
  GetSelectedContent(selected: CSelectedContent = new CSelectedContent()): CSelectedContent {
    if (this.Selection.Use && this.Selection.Flag === selectionflag_Common)
      for (const element of this.getSelectedElements()) element.GetSelectedContent(selected);
    return selected;
  },
});
