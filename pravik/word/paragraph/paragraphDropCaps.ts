import { c_oKweDropCap, reviewtype_Remove } from '../../common/base/codes/textFormatting.ts';
import { methodsOf } from '../../common/base/methods.ts';
import type { CDocumentShd } from '../../common/formatting/CDocumentShd.ts';
import type { CParaPr } from '../../common/formatting/paragraph/CParaPr.ts';
import type { CTextPr } from '../../common/formatting/text/CTextPr.ts';
import type { ParaRun } from '../run/ParaRun.ts';
import { CParagraphContentPos } from './caret/CParagraphContentPos.ts';
import type { Paragraph } from './Paragraph.ts';
import type { RunPart } from './paragraphEditing.ts';
import { CParagraphGetDropCapText } from './textRecords.ts';

/** What the settings of a frame show. */
export interface FrameSettings {
  DropCap?: number | null;
  FontFamily?: { Name: string; Index: number };
  Brd?: CParaPr['Brd'];
  Shd?: CDocumentShd | undefined;
}

/** Large letters beside the first lines of a paragraph: they stand in a framed paragraph of their own. */
export const paragraphDropCaps = methodsOf<Paragraph>()({
  /** The paragraph with the first letters of this one, which stand large beside it. */
  getDropCap(): Paragraph | null {
    const previous = this.Prev as Paragraph | null;
    return previous?.IsParagraph() && previous.Get_FramePr()?.DropCap && !this.Get_FramePr() ? previous : null;
  },

  isDropCapOfNext(): boolean {
    const next = this.Get_FramePr()?.DropCap ? (this.Next as Paragraph | null) : null;
    return next?.IsParagraph() === true && next.getDropCap() === this;
  },

  /** Fills in the font of a drop cap, and the borders and shading that the paragraphs of the frame have in common. */
  Supplement_FramePr(settings: FrameSettings): void {
    if (settings.DropCap && settings.DropCap !== c_oKweDropCap.None) {
      const frame = this.Get_FramePr();
      let first: Paragraph = this;
      while (first.Prev?.IsParagraph() && frame?.Is_Equal((first.Prev as Paragraph).Get_FramePr()))
        first = first.Prev as Paragraph;
      const own = this.withThemeFonts(first.GetFirstRunPr().Copy());
      const { Ascii } = (own.RFonts.Ascii ? own : this.withThemeFonts(this.Get_CompiledPr2(true).TextPr)).RFonts;
      settings.FontFamily = { Name: Ascii?.Name ?? '', Index: Ascii?.Index ?? -1 };
    }
    const [first, ...others] = this.Internal_Get_FrameParagraphs().map((one) => one.Get_CompiledPr2(true).ParaPr);
    if (!first) return;
    const common = others.reduce((left, right) => left.Compare(right), first);
    settings.Brd = common.Brd;
    settings.Shd = common.Shd;
  },

  /** The text up to a place, without what tracked changes have removed. */
  lastingParts(end: CParagraphContentPos): RunPart[] {
    return this.partsBetween(this.Get_StartPos(), end).filter(({ run }) => run.GetReviewType() !== reviewtype_Remove);
  },

  /**
   * Moves the first letters into another paragraph: all that are selected, if the text up to there is letters alone, else
   * the very first one. Gives the formatting of the last of them.
   */
  Split_DropCap(dropCap: Paragraph): CTextPr | undefined {
    const collector = new CParagraphGetDropCapText();
    const isSelected = this.Selection.Use && (this.Parent?.IsSelectedSingleElement?.() ?? true);
    const end = isSelected ? this.getSelectedRange()[1] : this.Get_EndPos(false);
    const parts = this.lastingParts(end);
    const walk = (): void => {
      for (const { run, to } of parts) {
        const bound = new CParagraphContentPos();
        bound.Add(to);
        run.Get_TextForDropCap(collector, true, bound, 0);
        if (collector.Mixed && (collector.Check || collector.Text.length)) return;
      }
    };
    if (isSelected) walk();
    else collector.Mixed = true;
    collector.Check = false;
    walk();
    let source: ParaRun | null = null;
    let target: ParaRun | null = null;
    let count = 0;
    for (const [index, letter] of collector.Text.entries()) {
      const run = collector.Runs[index]!;
      if (!target || run !== source) {
        target = dropCap.createRun();
        target.Set_Pr(run.Pr.Copy());
        dropCap.Internal_Content_Add(count++, target);
        source = run;
      }
      target.Add_ToContent(target.Content.length, letter, false);
    }
    return source?.Get_CompiledPr(true);
  },

  SelectFirstLetter(): boolean {
    const letter = this.lastingParts(this.Get_EndPos(false))
      .map(({ run }) => ({ run, at: run.Content.findIndex((element) => element.IsText()) }))
      .find(({ at }) => at >= 0);
    if (!letter) return false;
    const start = this.Get_PosByElement(letter.run)!;
    const end = start.Copy();
    start.Add(letter.at);
    const { Content } = letter.run;
    let last = letter.at;
    while (Content[last + 1]?.IsCombiningMark()) last++;
    end.Add(last + 1);
    this.StartSelectionFromCurPos();
    this.SetSelectionContentPos(start, end, false);
    this.Document_SetThisElementCurrent(false);
    return true;
  },

  /** Only letters from the start of the paragraph on can become a drop cap. */
  CheckSelectionForDropCap(): boolean {
    return this.lastingParts(this.getSelectedRange()[1]).every(({ run, to }) =>
      run.Content.slice(0, to).every((element) => element.IsText()),
    );
  },
});
