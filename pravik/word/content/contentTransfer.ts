import { methodsOf } from '../../common/base/methods.ts';
import { copyControls } from '../controls/ControlAround.ts';
import type { CDocumentContentElementBase } from '../document/CDocumentContentElementBase.ts';
import { selectionflag_Common } from '../document/elementTypes.ts';
import { CSelectedContent } from '../transfer/CSelectedContent.ts';
import type { CDocumentContentBase } from './CDocumentContentBase.ts';

export const contentTransfer = methodsOf<CDocumentContentBase>()({
  /** Copies what is selected, for another place. */
  GetSelectedContent(selected: CSelectedContent = new CSelectedContent()): CSelectedContent {
    if (!this.Selection.Use || this.Selection.Flag !== selectionflag_Common) return selected;
    this.selectAnchors();
    const elements = this.getSelectedElements();
    const copies = elements.map((element) => {
      const before = selected.Elements.length;
      element.GetSelectedContent(selected);
      const [copy, ...others] = selected.Elements.slice(before);
      return copy?.SelectedAll && !others.length ? (copy.Element as CDocumentContentElementBase) : null;
    });
    copyControls(elements, copies);
    return selected;
  },
});
