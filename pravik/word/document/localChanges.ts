import {
  historyitem_Document_AddItem,
  historyitem_DocumentContent_AddItem,
  historyitem_Hyperlink_AddItem,
  historyitem_Hyperlink_Value,
  historyitem_InlineLevelSdt_AddItem,
  historyitem_MathContent_AddItem,
  historyitem_Paragraph_AddItem,
  historyitem_ParaRun_AddItem,
  historyitem_ParaRun_RemoveItem,
  historyitem_SdtPr_Alias,
  historyitem_Table_AddRow,
  historyitem_TableCell_Border_Bottom,
  historyitem_TableRow_AddCell,
  historyitem_TextPr_Value,
} from '../../common/base/codes/historyItems.ts';
import { para_InstrText } from '../../common/base/codes/paraItems.ts';
import type { CRunElementBase } from '../../common/formatting/text/CRunElementBase.ts';
import type { CChangesBase } from '../../common/history/changes/CChangesBase.ts';
import type { Paragraph } from '../paragraph/Paragraph.ts';
import type { ParaRun } from '../run/ParaRun.ts';

/** The upper half of a change's number tells what kind of object has changed. */
const classOf = (changeType: number): number => changeType >> 16;
const runClass = classOf(historyitem_ParaRun_AddItem);
const paragraphClass = classOf(historyitem_Paragraph_AddItem);
/** What a control in a paragraph holds, and its settings. Those around blocks have these settings, too. */
const controlClass = classOf(historyitem_InlineLevelSdt_AddItem);
const settingsClass = classOf(historyitem_SdtPr_Alias);
/** What holds the text of a paragraph. */
const inlineClasses = [
  runClass,
  paragraphClass,
  ...[historyitem_Hyperlink_AddItem, historyitem_InlineLevelSdt_AddItem, historyitem_MathContent_AddItem].map(classOf),
];
/** The text and what it stands in. Styles, lists and sections have a say elsewhere, too. */
const textClasses = [
  ...inlineClasses,
  ...[historyitem_Document_AddItem, historyitem_DocumentContent_AddItem, historyitem_Table_AddRow].map(classOf),
  // The last is that of the signs that end paragraphs.
  ...[historyitem_TableRow_AddCell, historyitem_TableCell_Border_Bottom, historyitem_TextPr_Value].map(classOf),
  settingsClass,
];

/** What a change has added or removed: elements of a run, runs, blocks, rows or cells. */
interface Item {
  readonly Content?: readonly Item[] | { readonly Content: readonly Item[] };
}

/** What other pages hear of: a note, a floating drawing, a part of a field, the end of a section. */
function collectHeard(item: Item, into: Set<Item>): void {
  if ('IsReference' in item) {
    const element = item as CRunElementBase;
    const isFloating = element.IsDrawing() && !element.IsInline();
    if (isFloating || element.IsReference() || element.IsFieldChar() || element.Type === para_InstrText) into.add(item);
    return;
  }
  if ((item as Partial<Paragraph>).SectPr) into.add(item);
  const { Content = [] } = item;
  const parts = Array.isArray(Content) ? Content : (Content as { Content: readonly Item[] }).Content;
  for (const part of parts) collectHeard(part, into);
}

function heardIn(change: CChangesBase): Set<Item> {
  const heard = new Set<Item>();
  for (const item of (change as { Items?: readonly Item[] }).Items ?? []) collectHeard(item, heard);
  return heard;
}

/**
 * Whether changes concern but the places of what follows. A paragraph that is split or joined moves what others hear of from
 * run to run, in the same order: only what comes or goes for good is news.
 */
export function areLocalChanges(changes: readonly CChangesBase[]): boolean {
  const added = new Set<Item>();
  const removed = new Set<Item>();
  for (const change of changes) {
    const kind = classOf(change.Type);
    if (!textClasses.includes(kind)) return false;
    const isMoving = inlineClasses.includes(kind);
    for (const item of heardIn(change)) (change.IsAdd() || !isMoving ? added : removed).add(item);
  }
  return added.size === removed.size && [...added].every((item) => removed.has(item));
}

/** Whether changes leave all drawings where they are: letters alone have come or gone, or got another look. */
export const keepDrawings = (changes: readonly CChangesBase[]): boolean =>
  changes.every((change) => {
    const { Items = [] } = change as { Items?: readonly Partial<CRunElementBase>[] };
    return classOf(change.Type) === runClass && !Items.some((item) => item.IsDrawing?.());
  });

/** Whether changes leave all notes with their numbers: letters alone have come or gone, and no field that hides some in its code. */
export const keepNotes = (changes: readonly CChangesBase[]): boolean =>
  changes.every((change) => {
    const { Items = [] } = change as { Items?: readonly Partial<CRunElementBase>[] };
    const isText = change.Type === historyitem_ParaRun_AddItem || change.Type === historyitem_ParaRun_RemoveItem;
    return isText && !Items.some((item) => item.IsReference?.() || item.IsFieldChar?.());
  });

/** The only paragraph in which changes have typed, removed or formatted text; null where there is more to them. */
export function findTypedParagraph(changes: readonly CChangesBase[]): Paragraph | null {
  let found: Paragraph | null = null;
  for (const change of changes) {
    const kind = classOf(change.Type);
    let paragraph: Paragraph | null = null;
    if (kind === runClass) {
      const run = change.GetClass() as unknown as ParaRun;
      if (run.IsParagraphSimpleChanges(change)) paragraph = run.GetParagraph();
    } else if (
      kind === paragraphClass &&
      (change as { Items?: readonly Item[] }).Items?.length &&
      heardIn(change).size === 0
    )
      paragraph = change.GetClass() as unknown as Paragraph;
    else if (
      kind === settingsClass ||
      change.Type === historyitem_Hyperlink_Value ||
      (kind === controlClass && heardIn(change).size === 0)
    )
      paragraph = (change.GetClass() as { Paragraph?: Paragraph | null }).Paragraph ?? null;
    if (!paragraph || (found && paragraph !== found)) return null;
    found = paragraph;
  }
  return found;
}
