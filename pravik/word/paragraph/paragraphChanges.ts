import * as items from '../../common/base/codes/historyItems.ts';
import { para_Comment } from '../../common/base/codes/paraItems.ts';
import { type CChangesBase, type ChangeColor, registerChange } from '../../common/history/changes/CChangesBase.ts';
import { propertyChange } from '../../common/history/changes/CChangesBaseProperty.ts';
import { CChangesContentBase } from '../../common/history/changes/CChangesContentBase.ts';
import { objectById } from '../../common/history/changes/objectKinds.ts';
import { CDocumentShd, documentShd } from '../properties/CDocumentShd.ts';
import { CParaPr, paraPr } from '../properties/CParaPr.ts';
import { foldFieldChange } from '../properties/foldFieldChange.ts';
import { reviewInfo, type TrackedFormatting, TrackedFormattingChange } from '../properties/TrackedFormattingChange.ts';
import type { SectPr } from '../sections/SectPr.ts';
import type { CParagraphContentBase } from './items/CParagraphContentBase.ts';
import type { Paragraph } from './Paragraph.ts';

/** Items that were added to a paragraph, or removed from it. */
abstract class ParagraphContentChange extends CChangesContentBase<Paragraph, CParagraphContentBase> {
  protected private_GetChangedArray(): CParagraphContentBase[] {
    return this.Class.Content;
  }

  protected override private_OnChange(item: CParagraphContentBase, position: number, isAdded: boolean): void {
    const paragraph = this.Class;
    if (isAdded) {
      item.SetParent(paragraph);
      item.SetParagraph(paragraph);
      item.Recalc_RunsCompiledPr();
      paragraph.private_UpdateSelectionPosOnAdd(position, 1);
    } else paragraph.private_UpdateSelectionPosOnRemove(position, 1);
  }

  private after(): void {
    const paragraph = this.Class;
    paragraph.updateTrackRevisions();
    paragraph.private_CheckUpdateBookmarks(this.Items);
    paragraph.private_ParagraphChangesOnSetValue();
  }

  override Undo(): void {
    super.Undo();
    this.after();
  }

  override Redo(): void {
    super.Redo();
    this.after();
  }

  override Load(color?: ChangeColor): void {
    super.Load(color);
    this.Class.private_ResetSelection();
    this.Class.UpdateDocumentOutline();
    this.after();
  }
}

export class CChangesParagraphAddItem extends ParagraphContentChange {
  constructor(paragraph: Paragraph, position?: number, added?: CParagraphContentBase[]) {
    super(paragraph, position, added, true);
  }

  protected override private_InsertInArrayLoad(
    list: CParagraphContentBase[],
    item: CParagraphContentBase,
    arriving: number,
    color?: ChangeColor,
  ): number {
    if (item.Type === para_Comment) this.Class.LogicDocument?.updateCommentPosition?.(item);
    return super.private_InsertInArrayLoad(list, item, arriving, color);
  }
}

export class CChangesParagraphRemoveItem extends ParagraphContentChange {
  constructor(paragraph: Paragraph, position?: number, removed?: CParagraphContentBase[]) {
    super(paragraph, position, removed, false);
  }
}
registerChange(items.historyitem_Paragraph_AddItem, CChangesParagraphAddItem);
registerChange(items.historyitem_Paragraph_RemoveItem, CChangesParagraphRemoveItem);

export const CChangesParagraphPr = propertyChange(
  items.historyitem_Paragraph_Pr,
  paraPr,
  (paragraph: Paragraph, value) => {
    const old = paragraph.Pr.NumPr;
    paragraph.Pr = value?.Copy(true) ?? new CParaPr();
    paragraph.RecalcCompiledPr(true);
    paragraph.private_UpdateTrackRevisionOnChangeParaPr(false);
    paragraph.UpdateDocumentOutline();
    paragraph.private_ParagraphChangesOnSetValue();
    paragraph.refreshChangedNumbering(old, paragraph.Pr.NumPr);
  },
);

export const CChangesParagraphSectPr = propertyChange(
  items.historyitem_Paragraph_SectionPr,
  objectById<SectPr>(),
  (paragraph: Paragraph, value) => {
    const old = paragraph.SectPr;
    paragraph.SectPr = value ?? null;
    paragraph.UpdateSectionInfo(old, false);
    paragraph.private_ParagraphChangesOnSetValue();
  },
);

const ShdChange = propertyChange(items.historyitem_Paragraph_Shd, documentShd, (paragraph: Paragraph, value) => {
  paragraph.Pr.Shd = value?.Copy();
  paragraph.RecalcCompiledPr(false);
  paragraph.private_UpdateTrackRevisionOnChangeParaPr(false);
  paragraph.private_ParagraphChangesOnSetValue();
});

/** Takes up later changes of the shading's parts. */
export class CChangesParagraphShd extends ShdChange {
  override Merge(later: CChangesBase): boolean {
    return foldFieldChange<CDocumentShd>(
      this,
      later,
      items.historyitem_Paragraph_Pr,
      foldedShd,
      () => new CDocumentShd(),
    );
  }
}
registerChange(items.historyitem_Paragraph_Shd, CChangesParagraphShd);

const foldedShd = {
  [items.historyitem_Paragraph_Shd_Value]: 'Value',
  [items.historyitem_Paragraph_Shd_Color]: 'Color',
  [items.historyitem_Paragraph_Shd_Unifill]: 'Unifill',
} as const;

/** Starts or drops the tracked change of a paragraph's formatting. */
export class CChangesParagraphPrChange extends TrackedFormattingChange<Paragraph, CParaPr> {
  protected create(): CParaPr {
    return new CParaPr();
  }

  protected set({ PrChange, ReviewInfo: info }: TrackedFormatting<CParaPr>): void {
    this.Class.Pr.SetPrChange(PrChange, info);
    this.Class.updateTrackRevisions();
    this.Class.private_ParagraphChangesOnSetValue();
  }
}
registerChange(items.historyitem_Paragraph_PrChange, CChangesParagraphPrChange);

export const CChangesParagraphPrReviewInfo = propertyChange(
  items.historyitem_Paragraph_PrReviewInfo,
  reviewInfo,
  (paragraph: Paragraph, info) => {
    paragraph.Pr.ReviewInfo = info?.Copy();
    paragraph.updateTrackRevisions();
  },
  { noLayout: true },
);
