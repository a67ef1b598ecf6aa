import { g_oTableId } from '../../../common/base/globals.ts';
import type { FT_Stream2 } from '../../../common/base/memory/FT_Stream2.ts';
import { addMethods, type MethodsIn } from '../../../common/base/methods.ts';
import type { HeldPosition, SelectionRange } from '../../run/runRecords.ts';
import type { CParagraphContentBase, ParagraphItemParent } from './CParagraphContentBase.ts';
import { CParagraphContentWithContentBase } from './CParagraphContentWithContentBase.ts';
import { containerContent } from './containerContent.ts';
import { containerLayout } from './containerLayout.ts';
import { containerPositions } from './containerPositions.ts';
import { containerSelection } from './containerSelection.ts';

const groups = [containerContent, containerLayout, containerPositions, containerSelection] as const;

export interface CParagraphContentWithParagraphLikeContent extends MethodsIn<typeof groups> {}

/** An item that holds other items: a hyperlink, a field, a content control, a part of an equation. */
export abstract class CParagraphContentWithParagraphLikeContent
  extends CParagraphContentWithContentBase
  implements ParagraphItemParent
{
  override Content: CParagraphContentBase[] = [];
  State = { ContentPos: 0, Selection: { Use: false, StartPos: 0, EndPos: 0 } as SelectionRange };
  NearPosArray: HeldPosition[] = [];

  get Selection(): SelectionRange {
    return this.State.Selection;
  }

  protected get emptyEnd(): number {
    return -1;
  }

  /** Takes over the items whose ids a file of changes names. */
  protected readItems(reader: FT_Stream2): void {
    this.Content = [];
    for (let count = reader.GetLong(); count > 0 && reader.cur < reader.size; count--) {
      const item = g_oTableId.Get_ById<CParagraphContentBase>(reader.GetString2());
      if (!item) continue;
      item.SetParent(this);
      this.Content.push(item);
    }
  }

  /** An item of the same class, with nothing in it. */
  abstract createLike(): CParagraphContentWithParagraphLikeContent;

  override IsCursorPlaceable(): boolean {
    return true;
  }
}
addMethods(CParagraphContentWithParagraphLikeContent, groups);
