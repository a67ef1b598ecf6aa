/*
 * Offers one fixed string to the clipboard as plain text and as HTML, and pastes it again as plain
 * text.
 */
import { CopyElement } from '../../exchange/clipboard/CopyElement.ts';
import type { PasteProcessor } from '../../exchange/clipboard/PasteProcessor.ts';
import type { Copier } from '../../exchange/clipboard/types.ts';

/** Copies text of a page, which itself stays as it is. */
export class PageTextCopier implements Copier {
  constructor(private readonly text: string) {}

  getText(): string {
    return this.text;
  }
  getHtml(): string {
    const all = new CopyElement('div');
    // Line ends with or without a carriage return split alike, so two line ends in a row leave a
    // paragraph without words between the others.
    for (const line of this.text.split(/\r?\n/)) all.addChild(new CopyElement('p')).addChild(line);
    return all.getInnerHtml();
  }
  getInternal(): string {
    return '';
  }
  hasUnseen(): boolean {
    return false;
  }
  getPicture(): null {
    return null;
  }
  getAgain(): (processor: PasteProcessor) => void {
    return (processor) => processor.pasteText(this.text);
  }
  remove(): void {}
}
