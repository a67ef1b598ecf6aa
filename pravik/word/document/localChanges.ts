import {
  historyitem_Document_AddItem,
  historyitem_DocumentContent_AddItem,
  historyitem_Paragraph_AddItem,
  historyitem_ParaRun_AddItem,
  historyitem_Table_AddRow,
  historyitem_TableCell_Border_Bottom,
  historyitem_TableRow_AddCell,
} from '../../common/base/codes/historyItems.ts';
import { para_InstrText } from '../../common/base/codes/paraItems.ts';
import type { CChangesBase } from '../../common/history/changes/CChangesBase.ts';
import type { Paragraph } from '../paragraph/Paragraph.ts';
import type { CRunElementBase } from '../run/elements/CRunElementBase.ts';
import type { ParaRun } from '../run/ParaRun.ts';

/** The upper half of a change's number tells what kind of object has changed. */
const classOf = (changeType: number): number => changeType >> 16;
const runClass = classOf(historyitem_ParaRun_AddItem);
const paragraphClass = classOf(historyitem_Paragraph_AddItem);
/** The text and what it stands in. Styles, lists and sections have a say elsewhere, too. */
const textClasses = [
  runClass,
  paragraphClass,
  ...[historyitem_Document_AddItem, historyitem_DocumentContent_AddItem, historyitem_Table_AddRow].map(classOf),
  ...[historyitem_TableRow_AddCell, historyitem_TableCell_Border_Bottom].map(classOf),
];

/** What a change has added or removed: elements of a run, runs, blocks, rows or cells. */
interface Item {
  readonly Content?: readonly Item[] | { readonly Content: readonly Item[] };
}

/** Something that other pages hear of: a note, a drawing, a part of a field, the end of a section. */
function isHeard(item: Item): boolean {
  if ('IsReference' in item) {
    const element = item as CRunElementBase;
    return element.IsDrawing() || element.IsReference() || element.IsFieldChar() || element.Type === para_InstrText;
  }
  if ((item as Partial<Paragraph>).SectPr) return true;
  const { Content = [] } = item;
  return (Array.isArray(Content) ? Content : (Content as { Content: readonly Item[] }).Content).some(isHeard);
}

const itemsOf = (change: CChangesBase): readonly Item[] => (change as { Items?: readonly Item[] }).Items ?? [];

/** Whether a change concerns but the places of what follows. */
export const isLocalChange = (change: CChangesBase): boolean =>
  textClasses.includes(classOf(change.Type)) && !itemsOf(change).some(isHeard);

/** The only paragraph in which changes have typed, removed or formatted text; null where there is more to them. */
export function findTypedParagraph(changes: readonly CChangesBase[]): Paragraph | null {
  let found: Paragraph | null = null;
  for (const change of changes) {
    const kind = classOf(change.Type);
    let paragraph: Paragraph | null = null;
    if (kind === runClass) {
      const run = change.GetClass() as unknown as ParaRun;
      if (run.IsParagraphSimpleChanges(change)) paragraph = run.GetParagraph();
    } else if (kind === paragraphClass && itemsOf(change).length && !itemsOf(change).some(isHeard))
      paragraph = change.GetClass() as unknown as Paragraph;
    if (!paragraph || (found && paragraph !== found)) return null;
    found = paragraph;
  }
  return found;
}
