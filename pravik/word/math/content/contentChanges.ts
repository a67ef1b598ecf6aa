/*
 * Registers with the history the changes that an argument of an equation can undergo: items coming
 * in or leaving, its own step in size, and its own formatting. The two item changes share a base
 * that also has the argument adopt what comes in, while each property change pairs a kind of value
 * with a setter that puts the value into force.
 */
import * as items from '../../../common/base/codes/historyItems.ts';
import { long, nested } from '../../../common/base/records/kinds.ts';
import { CTextPr } from '../../../common/formatting/text/CTextPr.ts';
import { registerChange } from '../../../common/history/changes/CChangesBase.ts';
import { propertyChange } from '../../../common/history/changes/CChangesBaseProperty.ts';
import type { CParagraphContentBase } from '../../paragraph/items/CParagraphContentBase.ts';
import { ContainerContentChange } from '../../paragraph/items/containerChanges.ts';
import type { CMathContent } from './CMathContent.ts';

/** Runs and elements that come into an argument, or leave it. */
abstract class ArgumentChange extends ContainerContentChange {
  protected override private_OnChange(item: CParagraphContentBase, position: number, isAdded: boolean): void {
    super.private_OnChange(item, position, isAdded);
    const content = this.Class as unknown as CMathContent;
    if (isAdded) content.adopt(item);
  }
}

export class CChangesMathContentAddItem extends ArgumentChange {}
export class CChangesMathContentRemoveItem extends ArgumentChange {}
registerChange(items.historyitem_MathContent_AddItem, CChangesMathContentAddItem);
registerChange(items.historyitem_MathContent_RemoveItem, CChangesMathContentRemoveItem);

export const CChangesMathContentArgSize = propertyChange(
  items.historyitem_MathContent_ArgSize,
  long,
  (content: CMathContent, value) => {
    // A change without a value means step 0. The step is set first, because the runs' compiled
    // properties are then worked out again from it.
    content.ArgSize.SetValue(value ?? 0);
    content.Recalc_RunsCompiledPr();
  },
);

/** The formatting that the file gives the argument itself. */
export const CChangesMathContentCtrPrp = propertyChange(
  items.historyitem_MathContent_CtrPrp,
  nested(() => CTextPr),
  (content: CMathContent, value) => {
    // The argument takes a copy, so that later edits to its formatting don't reach the value kept
    // in the change.
    content.CtrPrp = value?.Copy() ?? new CTextPr();
  },
);
