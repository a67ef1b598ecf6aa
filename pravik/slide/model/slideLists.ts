/*
 * Gives the selected paragraphs of a presentation their bullets, numbers and indents, and tells
 * which kind of list paragraphs are in. The numbering type of each paragraph is the one source for
 * the answers, and changes go through a single edit, so that a whole selection is changed
 * together.
 */
import {
  numbering_presentationnumfrmt_ArabicPeriod,
  numbering_presentationnumfrmt_Blip,
  numbering_presentationnumfrmt_Char,
  numbering_presentationnumfrmt_None,
} from '../../common/base/codes/bullets.ts';
import { historydescription_Presentation_SetParagraphNumbering } from '../../common/base/codes/historyDescriptions.ts';
import { methodsOf } from '../../common/base/methods.ts';
import type { CBullet } from '../../common/format/bullets/CBullet.ts';
import { createBullet } from '../../common/format/bullets/createBullet.ts';
import type { ListKind } from '../../word/interface/paragraphRecords.ts';
import type { ListDescription } from '../../word/numbering/listDescriptions.ts';
import type { Paragraph } from '../../word/paragraph/Paragraph.ts';
import type { CPresentation } from './CPresentation.ts';

const kindOf = (paragraph: Paragraph): ListKind => {
  // A paragraph without numbering counts as one whose type is none, so callers needn't tell the
  // two apart.
  const type = paragraph.Get_PresentationNumbering()?.m_nType ?? numbering_presentationnumfrmt_None;
  if (type === numbering_presentationnumfrmt_None) return 'none';
  const isBullet = type === numbering_presentationnumfrmt_Char || type === numbering_presentationnumfrmt_Blip;
  return isBullet ? 'bullet' : 'number';
};

/** On slides, every paragraph has a bullet or a number of its own. */
export const slideLists = methodsOf<CPresentation>()({
  /** The selected paragraphs get a bullet or a number, or other parts of what they have. */
  SetBullet(bullet: CBullet, description?: ListDescription | null): void {
    const change = (): void => {
      for (const paragraph of this.getFormattedParagraphs()) paragraph.ChangeBullet(bullet);
    };
    this.edit(historydescription_Presentation_SetParagraphNumbering, change, description);
  },

  SetList(description: ListDescription | null): void {
    const kinds: Readonly<Record<string, number | undefined>> = {
      bullet: numbering_presentationnumfrmt_Char,
      number: numbering_presentationnumfrmt_ArabicPeriod,
    };
    // No description, or a type other than these two, gives the type none, and so takes bullets
    // and numbers away.
    this.SetBullet(createBullet(kinds[description?.Type ?? ''] ?? numbering_presentationnumfrmt_None), description);
  },

  isInList(paragraph: Paragraph): boolean {
    return kindOf(paragraph) !== 'none';
  },

  /** Each level has its own indents, from the text's master. Where these are all one, the paragraph itself moves. */
  StepIndent(isIncrease: boolean): boolean {
    return this.FormatParagraphs(() => {
      for (const paragraph of this.getFormattedParagraphs()) {
        const indentOf = (level?: number): number =>
          paragraph.Internal_CompiledParaPrPresentation(level, true).ParaPr.Ind.Left ?? 0;
        // Equal indents for the first two levels mean that a change of level wouldn't be seen, so
        // the left indent is changed instead.
        if (indentOf(0) === indentOf(1)) {
          const { Left = 0, FirstLine = 0 } = paragraph.Get_CompiledPr2(false).ParaPr.Ind;
          paragraph.IncreaseDecreaseIndent(isIncrease);
          // Bullets don't leave the box.
          const least = Math.min(Left, -FirstLine);
          // The limit comes from the indents before the change. With Left 10 and FirstLine -5 it
          // is 5, where the first line starts at 0. With Left 3 it is 3, so a paragraph that
          // already hangs out isn't pushed further.
          if ((paragraph.Pr.Ind.Left ?? 0) < least) paragraph.Set_Ind({ Left: least });
          continue;
        }
        // This must be read before the level changes, as the step is the difference between the
        // two levels' indents.
        const before = indentOf();
        paragraph.Increase_Level(isIncrease);
        // An indent of its own, as wide numbers have it, goes along.
        const { Left } = paragraph.Pr.Ind;
        const step = indentOf() - before;
        // If the master's indent goes from 10 to 20, an own indent of 15 becomes 25. Paragraphs
        // without their own indent follow the master anyway, and a step of 0 changes nothing.
        if (Left !== undefined && step) paragraph.Set_Ind({ Left: Math.max(0, Left + step) });
      }
    });
  },

  getFirstLabel(paragraph: Paragraph): string | undefined {
    return paragraph.Get_PresentationNumbering()?.GetDrawingText(1);
  },

  getListKind(paragraphs: readonly Paragraph[]): ListKind | undefined {
    const kinds = new Set(paragraphs.map(kindOf));
    // Mixed kinds give undefined, and so does an empty list of paragraphs.
    return kinds.size === 1 ? [...kinds][0] : undefined;
  },
});
