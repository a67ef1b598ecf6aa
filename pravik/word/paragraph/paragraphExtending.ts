import { historydescription_Document_ParagraphExtendToPos } from '../../common/base/codes/historyDescriptions.ts';
import {
  changestype_2_Element_and_Type,
  changestype_None,
  changestype_Paragraph_Content,
} from '../../common/base/codes/lockChecks.ts';
import { tab_Left } from '../../common/base/codes/textFormatting.ts';
import { History } from '../../common/base/globals.ts';
import { methodsOf } from '../../common/base/methods.ts';
import { CParaTab, CParaTabs } from '../../common/formatting/paragraph/CParaTabs.ts';
import { isLookKept } from '../document/forms/findControl.ts';
import { CRunTab } from '../run/elements/CRunTab.ts';
import type { Paragraph } from './Paragraph.ts';

interface Click {
  readonly ClickCount?: number;
  readonly isFinger?: boolean;
}

/** A click nearer to the end of the text than this is one on the end itself, in millimetres. */
const leastGap = 0.1;

/** A double click behind the text lets the user write there. Fingers tap twice, or rest, to select: they change nothing. */
export const paragraphExtending = methodsOf<Paragraph>()({
  extendLastLineToXY(x: number, y: number, page: number, { ClickCount = 0, isFinger = false }: Click): boolean {
    const document = this.LogicDocument;
    const last = this.Lines.at(-1)?.Ranges.at(-1);
    // A third click selects the text. Behind that of a cell, as behind a number in it, a double click selects as well.
    if (ClickCount !== 2 || isFinger || this.IsTableCellContent()) return false;
    if (!last || page !== this.Pages.length - 1 || !document?.runAction) return false;
    if (x <= last.W || y > this.Pages[page]!.Bounds.Bottom || !document.IsDocumentEditor()) return false;
    if (!this.IsEmpty() && !this.getSearchPosByXY(x, y, page, false, true).isBeyondEnd()) return false;
    if (isLookKept(this)) return false;
    const checked = { Type: changestype_2_Element_and_Type, Element: this, CheckType: changestype_Paragraph_Content };
    if (document.IsSelectionLocked?.(changestype_None, checked)) return false;
    document.runAction(historydescription_Document_ParagraphExtendToPos, () => {
      History.Set_Additional_ExtendDocumentToPos?.();
      if (!this.extendLastLineToPos(x)) return;
      this.RemoveSelection();
      this.MoveCursorToEndPos(false);
      this.Document_SetThisElementCurrent(true);
      document.Recalculate?.();
    });
    document.UpdateUndoRedo?.();
    return true;
  },

  /** Adds a tab that ends at a place of the page. */
  extendLastLineToPos(x: number): boolean {
    const last = this.Lines.at(-1)?.Ranges.at(-1);
    const start = this.Pages.at(-1)?.X ?? 0;
    if (!last || x <= last.XVisible + last.W + leastGap) return false;
    const tabs = this.Get_CompiledPr2(true).ParaPr.Tabs ?? new CParaTabs();
    tabs.Add(new CParaTab(tab_Left, x - start));
    this.Set_Tabs(tabs);
    this.RemoveSelection();
    this.MoveCursorToEndPos(false);
    this.Add(new CRunTab());
    return true;
  },
});
