/*
 * Defines the changes of a paragraph that history can undo, redo and load: items put in or taken
 * out, single formatting fields, the formatting as a whole, the section end and tracked
 * formatting. A property change pairs a type number and a field kind with a setter, which stores
 * the value in the paragraph and then marks as stale what was derived from it. That order matters,
 * since whatever reads the formatting afterwards has to compile it from the new value. The setters
 * pass false to private_UpdateTrackRevisionOnChangeParaPr, so applying a change does not write
 * another one to history. Content changes share their follow-up work in one base class.
 */
import * as items from '../../common/base/codes/historyItems.ts';
import { para_Comment } from '../../common/base/codes/paraItems.ts';
import { bool, byte, choice, double, text } from '../../common/base/records/kinds.ts';
import type { FieldKind } from '../../common/base/records/record.ts';
import { type CDocumentBorder, documentBorder } from '../../common/formatting/CDocumentBorder.ts';
import { CDocumentShd, documentShd } from '../../common/formatting/CDocumentShd.ts';
import { foldFieldChange } from '../../common/formatting/foldFieldChange.ts';
import { framePr } from '../../common/formatting/paragraph/CFramePr.ts';
import { CParaPr, paraPr } from '../../common/formatting/paragraph/CParaPr.ts';
import { paraTabs } from '../../common/formatting/paragraph/CParaTabs.ts';
import { drawingBullet } from '../../common/formatting/paragraph/drawingBullet.ts';
import { numPr } from '../../common/formatting/paragraph/NumPr.ts';
import { ParaSpacing, paraSpacing } from '../../common/formatting/paragraph/ParaSpacing.ts';
import {
  reviewInfo,
  type TrackedFormatting,
  TrackedFormattingChange,
} from '../../common/formatting/TrackedFormattingChange.ts';
import { type CChangesBase, type ChangeColor, registerChange } from '../../common/history/changes/CChangesBase.ts';
import {
  type Maybe,
  type PropertyChangeClass,
  propertyChange,
} from '../../common/history/changes/CChangesBaseProperty.ts';
import { CChangesContentBase } from '../../common/history/changes/CChangesContentBase.ts';
import { objectById } from '../../common/history/changes/objectKinds.ts';
import type { SectPr } from '../sections/SectPr.ts';
import type { CParagraphContentBase } from './items/CParagraphContentBase.ts';
import type { Paragraph } from './Paragraph.ts';

/** Items that were added to a paragraph, or removed from it. */
abstract class ParagraphContentChange extends CChangesContentBase<Paragraph, CParagraphContentBase> {
  protected private_GetChangedArray(): CParagraphContentBase[] {
    return this.Class.Content;
  }

  /**
   * Handles one item at a time, so the caret and the selection move by exactly 1 per call. An
   * added item gets its parent and its paragraph before its runs drop their compiled formatting.
   */
  protected override private_OnChange(item: CParagraphContentBase, position: number, isAdded: boolean): void {
    const paragraph = this.Class;
    if (isAdded) {
      item.SetParent(paragraph);
      item.SetParagraph(paragraph);
      item.Recalc_RunsCompiledPr();
      paragraph.private_UpdateSelectionPosOnAdd(position, 1);
    } else paragraph.private_UpdateSelectionPosOnRemove(position, 1);
  }

  /**
   * Runs after the base class has finished with the list, because the revisions, bookmarks and
   * comment positions looked up here depend on where the items now stand. The bookmark check gets
   * this.Items rather than the list, as removed items are no longer found there.
   */
  private after(): void {
    const paragraph = this.Class;
    paragraph.updateTrackRevisions();
    paragraph.private_CheckUpdateBookmarks(this.Items);
    for (const item of this.Items)
      if (item.Type === para_Comment) paragraph.LogicDocument?.updateCommentPosition?.(item);
    paragraph.private_ParagraphChangesOnSetValue();
    paragraph.SetIsRecalculated(false);
    paragraph.LogicDocument?.textAnnotator?.onContentChange(paragraph);
  }

  override Undo(): void {
    super.Undo();
    this.after();
  }

  override Redo(): void {
    super.Redo();
    this.after();
  }

  /**
   * The base class applies the change first. Only then are both ends of the selection set to the
   * caret, so that they take the caret's position in the changed list. The outline is brought up
   * to date here because after() does not do it.
   */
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
    // The document hears of the comment mark before the base class puts it in the list, and once
    // more from after() when the whole change has been loaded.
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
    // Has to be read before Pr is replaced. Read afterwards, old and new would be the same NumPr,
    // refreshChangedNumbering would return at once, and the list that the paragraph left would
    // keep its stale numbers.
    const old = paragraph.Pr.NumPr;
    // With no value the paragraph gets an empty CParaPr instead of undefined, since the other
    // setters write into paragraph.Pr without checking it.
    paragraph.Pr = value?.Copy(true) ?? new CParaPr();
    paragraph.RecalcCompiledPr(true);
    // The new formatting may name another style, on which the look of the text depends, so the
    // runs have to compile theirs anew as well.
    paragraph.Recalc_RunsCompiledPr();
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
    // Kept for UpdateSectionInfo, which compares it with the paragraph's present SectPr and does
    // nothing if they are the same. The new value must therefore be stored before that call.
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
    // A later change that touches just one part, such as the colour, can be taken into this record
    // by way of the foldedShd table. The last argument supplies an empty shading for when there is
    // none to fold into.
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

/**
 * Maps the type number of a partial change to the field of CDocumentShd that it sets. The table
 * stands below the class that uses it, which works because Merge reads it when called and not
 * while the module loads; code that runs during loading must not touch it above this line.
 */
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

  /**
   * The earlier formatting and its review info go in through one call, so the paragraph does not
   * hold one without the other in between. Revisions are updated after that, when the new state
   * can be seen.
   */
  protected set({ PrChange, ReviewInfo: info }: TrackedFormatting<CParaPr>): void {
    this.Class.Pr.SetPrChange(PrChange, info);
    this.Class.updateTrackRevisions();
    this.Class.private_ParagraphChangesOnSetValue();
  }

  /** As long as it is a suggestion that a paragraph leaves its list, its label stands there, struck out. */
  override IsNeedRecalculate(): boolean {
    return true;
  }
}
registerChange(items.historyitem_Paragraph_PrChange, CChangesParagraphPrChange);

/**
 * Replaces just the info that belongs to a tracked change. Neither the text nor its formatting
 * differs afterwards, so the setter leaves the compiled formatting, fonts and spelling alone, and
 * noLayout is set.
 */
export const CChangesParagraphPrReviewInfo = propertyChange(
  items.historyitem_Paragraph_PrReviewInfo,
  reviewInfo,
  (paragraph: Paragraph, info) => {
    paragraph.Pr.ReviewInfo = info?.Copy();
    paragraph.updateTrackRevisions();
  },
  { noLayout: true },
);

/** A change of one field of the paragraph's own formatting. */
const fieldChange = <Name extends keyof CParaPr, Value>(
  type: number,
  kind: FieldKind<Value>,
  name: Name,
): PropertyChangeClass<Paragraph, Value> =>
  prChange(type, kind, (pr, value) => {
    // Only null and undefined unset the field; false and 0 are values of their own. A KeepNext of
    // false is stored as false, while null leaves the field undefined, as if the paragraph said
    // nothing about it.
    Object.assign(pr, { [name]: value ?? undefined });
  });

/**
 * For fields that need more than a plain assignment, such as one side of the indents. The given
 * setter only has to store the value: the follow-up work comes after it, the same for all changes
 * built this way.
 */
function prChange<Value>(
  type: number,
  kind: FieldKind<Value>,
  set: (pr: CParaPr, value: Maybe<Value>) => void,
): PropertyChangeClass<Paragraph, Value> {
  return propertyChange(type, kind, (paragraph: Paragraph, value) => {
    set(paragraph.Pr, value);
    afterPrChange(paragraph);
  });
}

function afterPrChange(paragraph: Paragraph): void {
  // Marks the neighbouring paragraphs as stale too, since the space between paragraphs and a
  // shared border box are worked out from both sides.
  paragraph.RecalcCompiledPr(false);
  paragraph.private_UpdateTrackRevisionOnChangeParaPr(false);
  paragraph.private_ParagraphChangesOnSetValue();
}

/**
 * Each side has a change of its own, so undoing a new left indent leaves the first line's indent
 * as it is. An indent of 0 is stored as 0; null unsets that side.
 */
const indentChange = (type: number, side: 'FirstLine' | 'Left' | 'Right'): PropertyChangeClass<Paragraph, number> =>
  prChange(type, double, (pr, value) => {
    pr.Ind[side] = value ?? undefined;
  });

type Side = 'Between' | 'Bottom' | 'Left' | 'Right' | 'Top';
/**
 * Changes one side inside Brd and leaves the others alone. No value unsets the side, which differs
 * from storing a border that draws nothing.
 */
const borderChange = (type: number, side: Side): PropertyChangeClass<Paragraph, CDocumentBorder> =>
  prChange(type, documentBorder, (pr, value) => {
    pr.Brd[side] = value ?? undefined;
  });

export const CChangesParagraphIndFirst = indentChange(items.historyitem_Paragraph_Ind_First, 'FirstLine');
export const CChangesParagraphIndLeft = indentChange(items.historyitem_Paragraph_Ind_Left, 'Left');
export const CChangesParagraphIndRight = indentChange(items.historyitem_Paragraph_Ind_Right, 'Right');
export const CChangesParagraphAlign = fieldChange(items.historyitem_Paragraph_Align, choice<number>(), 'Jc');
export const CChangesParagraphTabs = fieldChange(items.historyitem_Paragraph_Tabs, paraTabs, 'Tabs');
export const CChangesParagraphSuppressLineNumbers = fieldChange(
  items.historyitem_Paragraph_SuppressLineNumbers,
  bool,
  'SuppressLineNumbers',
);
export const CChangesParagraphBidi = fieldChange(items.historyitem_Paragraph_Bidi, bool, 'Bidi');
export const CChangesParagraphContextualSpacing = fieldChange(
  items.historyitem_Paragraph_ContextualSpacing,
  bool,
  'ContextualSpacing',
);
export const CChangesParagraphKeepLines = fieldChange(items.historyitem_Paragraph_KeepLines, bool, 'KeepLines');
export const CChangesParagraphKeepNext = fieldChange(items.historyitem_Paragraph_KeepNext, bool, 'KeepNext');
export const CChangesParagraphPageBreakBefore = fieldChange(
  items.historyitem_Paragraph_PageBreakBefore,
  bool,
  'PageBreakBefore',
);
export const CChangesParagraphWidowControl = fieldChange(
  items.historyitem_Paragraph_WidowControl,
  bool,
  'WidowControl',
);
/**
 * Unlike the fields set through fieldChange, spacing does not become undefined: no value gives an
 * empty ParaSpacing, so that its parts can be read without a check.
 */
export const CChangesParagraphSpacing = prChange(items.historyitem_Paragraph_Spacing, paraSpacing, (pr, value) => {
  pr.Spacing = value?.Copy() ?? new ParaSpacing();
});
export const CChangesParagraphFramePr = fieldChange(items.historyitem_Paragraph_FramePr, framePr, 'FramePr');
export const CChangesParagraphBullet = fieldChange(items.historyitem_Paragraph_Bullet, drawingBullet, 'Bullet');
export const CChangesParagraphPresentationPrLevel = propertyChange(
  items.historyitem_Paragraph_PresentationPr_Level,
  byte,
  (paragraph: Paragraph, level) => {
    // An unset level compiles like level 0, because the compiled formatting of drawings reads
    // Pr.Lvl ?? 0.
    paragraph.Pr.Lvl = level ?? undefined;
    // The letters of each level have their own look.
    paragraph.Recalc_RunsCompiledPr();
    afterPrChange(paragraph);
  },
);
export const CChangesParagraphDefaultTabSize = fieldChange(
  items.historyitem_Paragraph_DefaultTabSize,
  double,
  'DefaultTab',
);
export const CChangesParagraphOutlineLvl = fieldChange(items.historyitem_Paragraph_OutlineLvl, byte, 'OutlineLvl');
export const CChangesParagraphBordersBetween = borderChange(items.historyitem_Paragraph_Borders_Between, 'Between');
export const CChangesParagraphBordersBottom = borderChange(items.historyitem_Paragraph_Borders_Bottom, 'Bottom');
export const CChangesParagraphBordersLeft = borderChange(items.historyitem_Paragraph_Borders_Left, 'Left');
export const CChangesParagraphBordersRight = borderChange(items.historyitem_Paragraph_Borders_Right, 'Right');
export const CChangesParagraphBordersTop = borderChange(items.historyitem_Paragraph_Borders_Top, 'Top');

/** The paragraph joins a list, leaves it or goes to another level of it. */
export const CChangesParagraphNumbering = propertyChange(
  items.historyitem_Paragraph_Numbering,
  numPr,
  (paragraph: Paragraph, value) => {
    // Read before the assignment, so that both the list left and the list joined can be refreshed
    // at the end.
    const old = paragraph.Pr.NumPr;
    // Unset is not the same as a NumPr for which IsZero holds. With undefined, a list that comes
    // with the style still applies; with a zero one, compiling drops the style's list from the
    // paragraph.
    paragraph.Pr.NumPr = value ?? undefined;
    afterMembershipChange(paragraph);
    paragraph.refreshChangedNumbering(old, paragraph.Pr.NumPr);
  },
);

export const CChangesParagraphPStyle = propertyChange(
  items.historyitem_Paragraph_PStyle,
  text,
  (paragraph: Paragraph, value) => {
    // An empty string is turned into undefined too. Compiling falls back to the default paragraph
    // style by ??, which would let an empty name through as if it were a style.
    paragraph.Pr.PStyle = value || undefined;
    paragraph.Recalc_RunsCompiledPr();
    afterMembershipChange(paragraph);
  },
);

/** Styles and lists change how the text looks, and where the paragraph stands in the outline. */
function afterMembershipChange(paragraph: Paragraph): void {
  // Comes first, so that anything which asks for the formatting in the steps below compiles it
  // with the new style or list instead of getting the old result.
  paragraph.RecalcCompiledPr(true);
  paragraph.private_UpdateTrackRevisionOnChangeParaPr(false);
  paragraph.private_ParagraphChangesOnSetValue();
  paragraph.UpdateDocumentOutline();
}
