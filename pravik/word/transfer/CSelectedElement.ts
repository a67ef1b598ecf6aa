import type { BlockElement } from '../document/documentServices.ts';

/** An element that was copied, and whether its end, a paragraph mark, came with it. */
export class CSelectedElement {
  Element: BlockElement;
  SelectedAll: boolean;

  constructor(element: BlockElement, isSelectedAll = false) {
    this.Element = element;
    this.SelectedAll = isSelectedAll;
  }
}
