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
import type { DrawingBullet } from '../../word/properties/drawingBullet.ts';
import type { CPresentation } from './CPresentation.ts';

/** The room of a label where the text leaves none, in millimetres. */
const labelRoom = 9.5;

const kindOf = (paragraph: Paragraph): ListKind => {
  const type = paragraph.Get_PresentationNumbering()?.m_nType ?? numbering_presentationnumfrmt_None;
  if (type === numbering_presentationnumfrmt_None) return 'none';
  const isBullet = type === numbering_presentationnumfrmt_Char || type === numbering_presentationnumfrmt_Blip;
  return isBullet ? 'bullet' : 'number';
};

/** On slides, every paragraph has a bullet or a number of its own. */
export const slideLists = methodsOf<CPresentation>()({
  SetBullet(bullet: CBullet): void {
    const isLabelled = bullet.bulletType?.Char !== undefined || bullet.bulletType?.AutoNumType !== undefined;
    this.edit(historydescription_Presentation_SetParagraphNumbering, () => {
      for (const paragraph of this.getSelectedParagraphs()) {
        const { Left = 0, FirstLine = 0 } = paragraph.Get_CompiledPr2(false).ParaPr.Ind;
        paragraph.Set_Bullet(bullet.createDuplicate() as unknown as DrawingBullet);
        if (isLabelled && FirstLine >= 0) paragraph.Set_Ind({ Left: Left + labelRoom, FirstLine: -labelRoom });
        else if (!isLabelled && FirstLine < 0) paragraph.Set_Ind({ Left: Left + FirstLine, FirstLine: 0 });
      }
    });
  },

  SetList(description: ListDescription | null): void {
    const kinds: Readonly<Record<string, number | undefined>> = {
      bullet: numbering_presentationnumfrmt_Char,
      number: numbering_presentationnumfrmt_ArabicPeriod,
    };
    this.SetBullet(createBullet(kinds[description?.Type ?? ''] ?? numbering_presentationnumfrmt_None));
  },

  getListKind(paragraphs: readonly Paragraph[]): ListKind | undefined {
    const kinds = new Set(paragraphs.map(kindOf));
    return kinds.size === 1 ? [...kinds][0] : undefined;
  },
});
