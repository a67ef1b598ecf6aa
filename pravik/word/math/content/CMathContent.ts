import { historyitem_type_MathContent } from '../../../common/base/codes/objectTypes.ts';
import { para_Math_Content } from '../../../common/base/codes/paraItems.ts';
import { g_oTableId } from '../../../common/base/globals.ts';
import { registerObjectClass } from '../../../common/base/ids/objectClasses.ts';
import type { CMemory } from '../../../common/base/memory/CMemory.ts';
import type { FT_Stream2 } from '../../../common/base/memory/FT_Stream2.ts';
import { addMethods, type MethodsBeyond } from '../../../common/base/methods.ts';
import { CTextPr } from '../../../common/formatting/text/CTextPr.ts';
import { CParagraphContentWithParagraphLikeContent } from '../../paragraph/items/CParagraphContentWithParagraphLikeContent.ts';
import type { ContainerChangeClass } from '../../paragraph/items/containerChanges.ts';
import type { ParaRun } from '../../run/ParaRun.ts';
import type { CMathBase } from '../elements/CMathBase.ts';
import { CInfoPoints } from '../layout/alignmentPoints.ts';
import { CMathArgSize } from '../layout/CMathArgSize.ts';
import { CMathBounds, CMathPosition, CMathSize } from '../layout/records.ts';
import type { ParaMath } from '../ParaMath.ts';
import { CChangesMathContentAddItem, CChangesMathContentRemoveItem } from './contentChanges.ts';
import { mathContentBuilders } from './mathContentBuilders.ts';
import { mathContentCursor } from './mathContentCursor.ts';
import { mathContentDrawing } from './mathContentDrawing.ts';
import { mathContentFormatting } from './mathContentFormatting.ts';
import { mathContentLayout } from './mathContentLayout.ts';
import { mathContentMenu } from './mathContentMenu.ts';
import { mathContentModel } from './mathContentModel.ts';
import { mathContentSelection } from './mathContentSelection.ts';
import { mathContentTyping } from './mathContentTyping.ts';

export type MathItem = ParaRun | CMathBase;

/** An element of an equation, not a run of characters. */
export const isElement = (item: MathItem | undefined): item is CMathBase => item !== undefined && !item.IsRun();

const groups = [
  mathContentModel,
  mathContentFormatting,
  mathContentLayout,
  mathContentDrawing,
  mathContentCursor,
  mathContentSelection,
  mathContentMenu,
  mathContentBuilders,
  mathContentTyping,
] as const;

export interface CMathContent extends MethodsBeyond<CParagraphContentWithParagraphLikeContent, typeof groups> {}

/**
 * An argument of an equation: the equation itself, a numerator, a cell, what stands under a root. Runs and elements take
 * turns in it: it begins and ends with a run, and no two elements stand side by side.
 */
export class CMathContent extends CParagraphContentWithParagraphLikeContent {
  readonly Type = para_Math_Content;
  declare Content: MathItem[];
  /** The element whose argument this is, or the equation for the outermost one. */
  ParentElement: CMathBase | ParaMath | null = null;
  ParaMath: ParaMath | null = null;
  bRoot = false;
  /** The argument's own step in size, and what that comes to with the steps around it. */
  ArgSize = new CMathArgSize();
  Compiled_ArgSz = new CMathArgSize();
  CtrPrp = new CTextPr();
  InfoPoints = new CInfoPoints();
  /** Ordinary text that its closing quote has just ended. */
  closedText: ParaRun | null = null;
  /** The placeholder is not shown. */
  plhHide = false;
  /** All of it stands on one line. */
  bOneLine = false;
  size = new CMathSize();
  pos = new CMathPosition();
  Bounds = new CMathBounds();

  constructor() {
    super();
    this.register();
  }

  get CurPos(): number {
    return this.State.ContentPos;
  }

  set CurPos(index: number) {
    this.State.ContentPos = index;
  }

  createLike(): CMathContent {
    return new CMathContent();
  }

  /** An argument without content shows a placeholder. */
  override isDroppedWhenEmpty(): boolean {
    return false;
  }

  override contentChange(isAdd: boolean): ContainerChangeClass {
    return isAdd ? CChangesMathContentAddItem : CChangesMathContentRemoveItem;
  }

  Write_ToBinary2(writer: CMemory): void {
    writer.WriteLong(historyitem_type_MathContent);
    writer.WriteString2(this.Id);
    writer.WriteLong(this.ArgSize.value);
    writer.WriteLong(this.Content.length);
    for (const item of this.Content) writer.WriteString2(item.Id);
  }

  Read_FromBinary2(reader: FT_Stream2): void {
    Object.assign(this, { Id: reader.GetString2() });
    this.ArgSize.SetValue(reader.GetLong());
    this.Content = [];
    for (let count = reader.GetLong(); count > 0 && reader.cur < reader.size; count--) {
      const item = g_oTableId.Get_ById<MathItem>(reader.GetString2());
      if (!item) continue;
      item.SetParent(this);
      this.Content.push(item);
    }
  }
}
addMethods(CMathContent, groups);
registerObjectClass(historyitem_type_MathContent, () => new CMathContent());
