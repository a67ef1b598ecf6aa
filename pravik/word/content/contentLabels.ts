import { methodsOf } from '../../common/base/methods.ts';
import type { NumPr } from '../../common/formatting/paragraph/NumPr.ts';
import type { CTextPr } from '../../common/formatting/text/CTextPr.ts';
import { selectionflag_Numbering } from '../document/elementTypes.ts';
import type { SelectionRect } from '../paragraph/caret/paragraphSelection.ts';
import type { Paragraph } from '../paragraph/Paragraph.ts';
import type { CDocumentContentBase } from './CDocumentContentBase.ts';

/** The labels that are selected, and the paragraph whose label was clicked. */
export interface SelectedLabels {
  Paragraphs: readonly Paragraph[];
  CurPara: Paragraph;
}

/** A click on the label of a list paragraph selects those of its list and level. The text that commands go to knows them. */
export const contentLabels = methodsOf<CDocumentContentBase>()({
  getSelectedLabels(): SelectedLabels | null {
    const { Use, Flag, Data } = this.Selection;
    return Use && Flag === selectionflag_Numbering ? (Data as SelectedLabels | null) : null;
  },

  IsNumberingSelection(): boolean {
    return this.getSelectedLabels() !== null;
  },

  RemoveNumberingSelection(): void {
    if (this.getSelectedLabels()) this.RemoveSelection();
  },

  SelectNumbering(numPr: NumPr, paragraph: Paragraph): void {
    this.selectLabels(paragraph, (text) => text.GetAllParagraphs({ Numbering: true, NumPr: numPr }));
  },

  SelectNumberingSingleParagraph(paragraph: Paragraph): void {
    this.selectLabels(paragraph, () => [paragraph]);
  },

  selectLabels(CurPara: Paragraph, labelled: (text: CDocumentContentBase) => Paragraph[]): void {
    CurPara.Document_SetThisElementCurrent(false);
    const text = this.LogicDocument?.getTargetContent?.() ?? this;
    text.RemoveSelection();
    const { ContentPos } = text.CurPos;
    Object.assign(text.Selection, {
      Use: true,
      Flag: selectionflag_Numbering,
      StartPos: ContentPos,
      EndPos: ContentPos,
      Data: { Paragraphs: labelled(text), CurPara } satisfies SelectedLabels,
    });
  },

  /** After an undo, some may have left their list. */
  selectLabelsAgain({ CurPara }: SelectedLabels): void {
    const numPr = CurPara.IsUseInDocument() ? CurPara.GetNumPr() : null;
    if (numPr?.IsValid()) this.SelectNumbering(numPr, CurPara);
    else if (numPr && CurPara.GetPrChangeNumPr()?.IsValid()) this.SelectNumberingSingleParagraph(CurPara);
    else this.RemoveSelection();
  },

  /** Labels look as their level says, whatever the text behind them looks like. */
  formatLabels({ CurPara }: SelectedLabels, textPr: CTextPr): void {
    const { NumId, Lvl = 0 } = CurPara.GetNumPr() ?? {};
    if (!NumId) return;
    this.LogicDocument?.GetNumbering?.()
      ?.GetNum(NumId)
      ?.ChangeLook(Lvl, (level) => {
        level.TextPr.Merge(textPr);
        return level;
      });
  },

  getLabelRects({ Paragraphs }: SelectedLabels, page: number): SelectionRect[] {
    const absolute = this.GetAbsolutePage(page);
    return Paragraphs.flatMap((paragraph) => paragraph.getLabelRect() ?? []).filter(({ Page }) => Page === absolute);
  },
});
