import * as items from '../../base/codes/historyItems.ts';
import { para_RevisionMove } from '../../base/codes/paraItems.ts';
import type { CChangesBase, ChangeColor } from '../changes/CChangesBase.ts';
import type { CChangesBaseProperty } from '../changes/CChangesBaseProperty.ts';
import type { CChangesContentBase } from '../changes/CChangesContentBase.ts';
import { CChangesTableIdAdd } from '../changes/CChangesTableId.ts';
import { type CutChange, deepest, holderOf, isWithin } from './containers.ts';

// Whoever shares a document may send anything. A text that holds something else than texts do stops everybody who lays it
// out, and who opens it later, too. So what no editor would do is left out, by all alike: it is told from the document and
// the change alone.

/** What is known of anything that changes. */
interface Thing {
  readonly Type?: unknown;
  readonly Content?: unknown;
  readonly TextPr?: object;
  readonly Parent?: Thing | null;
  readonly parent?: Thing | null;
  readonly Row?: Thing | null;
  readonly Table?: Thing | null;
  readonly Paragraph?: Thing | null;
  IsParagraph?(): boolean;
  IsTable?(): boolean;
  IsRun?(): boolean;
  IsParaEnd?(): boolean;
}
type Kind = (thing: Thing) => boolean;

const isText: Kind = (thing) => 'linkAround' in thing;
const isBlock: Kind = (thing) => 'IsBlockLevelSdt' in thing;
const isParagraph: Kind = (thing) => isBlock(thing) && thing.IsParagraph!();
const isTable: Kind = (thing) => isBlock(thing) && thing.IsTable!();
const isRow: Kind = (thing) => 'CellsInfo' in thing;
const isCell: Kind = (thing) => 'BorderInfo' in thing;
const isParagraphItem: Kind = (thing) => 'SetParagraph' in thing;
const isRun: Kind = (thing) => isParagraphItem(thing) && thing.IsRun!();
const isSlide: Kind = (thing) => 'cSld' in thing;
const isPresentation: Kind = (thing) => 'Slides' in thing;
const isDrawing: Kind = (thing) => 'spPr' in thing || 'spTree' in thing;
const ofTexts: readonly Kind[] = [isText, isBlock, isRow, isCell, isParagraphItem];

/** Whether a thing is none of those that texts are made of. */
export const isOther: Kind = (thing) => !ofTexts.some((isOfTexts) => isOfTexts(thing));

/** The upper half of a change's number stands for the class that changes. */
const classOf = (type: number): number => type >>> 16;

/** What changes, and what its list holds. */
const kinds: Readonly<Partial<Record<number, { owner?: Kind; item?: Kind }>>> = {
  [classOf(items.historyitem_TableId_Add)]: { owner: (thing) => 'Read_Class_FromBinary' in thing },
  [classOf(items.historyitem_Document_AddItem)]: { owner: isText, item: isBlock },
  [classOf(items.historyitem_DocumentContent_AddItem)]: { owner: isText, item: isBlock },
  [classOf(items.historyitem_Paragraph_AddItem)]: { owner: isParagraph, item: isParagraphItem },
  // A run reads its own items, which are nothing else.
  [classOf(items.historyitem_ParaRun_AddItem)]: { owner: isRun },
  [classOf(items.historyitem_Hyperlink_AddItem)]: { owner: isParagraphItem, item: isParagraphItem },
  [classOf(items.historyitem_Table_AddRow)]: { owner: isTable, item: isRow },
  [classOf(items.historyitem_TableRow_AddCell)]: { owner: isRow, item: isCell },
  [classOf(items.historyitem_TableCell_Border_Bottom)]: { owner: isCell },
  [classOf(items.historyitem_GroupShapeAddToSpTree)]: { item: isDrawing },
  [classOf(items.historyitem_Presentation_AddSlide)]: { owner: isPresentation, item: isSlide },
  [classOf(items.historyitem_SlideAddToSpTree)]: { owner: isSlide, item: isDrawing },
  [classOf(items.historyitem_MathContent_AddItem)]: { owner: isParagraphItem, item: isParagraphItem },
  [classOf(items.historyitem_MathBase_AddItems)]: { owner: isParagraphItem, item: isParagraphItem },
  [classOf(items.historyitem_MathPara_Jc)]: { owner: isParagraphItem },
  [classOf(items.historyitem_InlineLevelSdt_AddItem)]: { owner: isParagraphItem, item: isParagraphItem },
  // Controls are of several kinds, also around rows and cells, and so is what stands for a comment.
  [classOf(items.historyitem_SdtPr_Alias)]: { owner: (thing) => !isText(thing) },
  [classOf(items.historyitem_Comments_Add)]: { owner: (thing) => isOther(thing) || isParagraphItem(thing) },
  [classOf(items.historyitem_DocPart_Name)]: { owner: isText },
};

const listOf = ({ Content }: Thing): readonly Thing[] => (Array.isArray(Content) ? Content : []);

/** Whether a new object, which names what it holds, holds what belongs there. */
function isSoundObject(thing: Thing): boolean {
  const list = listOf(thing);
  if (isText(thing)) return list.every(isBlock);
  if (isRow(thing)) return list.every(isCell);
  if (isCell(thing)) return isText(thing.Content as Thing);
  if (isParagraph(thing)) return 'Value' in thing.TextPr! && list.every(isParagraphItem);
  if (isTable(thing)) return list.every(isRow);
  return isRun(thing) || !isParagraphItem(thing) || list.every(isParagraphItem);
}

/** Whether a change is one of its object, and puts into it what belongs there. */
export function isSoundChange(change: CChangesBase): boolean {
  if (change instanceof CChangesTableIdAdd) return change.Object !== null && isSoundObject(change.Object as Thing);
  const { owner, item } = kinds[classOf(change.Type)] ?? {};
  const thing = change.Class as Thing;
  if (!(owner ?? isOther)(thing)) return false;
  const cut = 'getCut' in change ? (change as CutChange).getCut() : null;
  if (cut && !isRun(cut.to.container)) return false;
  if (!change.IsContentChange()) return true;
  const { Items, PosArray } = change as unknown as CChangesContentBase<Thing, Thing>;
  if (PosArray.some((position) => position < 0)) return false;
  if (item && !Items.every(item)) return false;
  return !change.IsAdd() || !isWithin(thing, new Set(Items));
}

const links = ['Parent', 'Paragraph', 'Row', 'Table', 'Prev', 'Next', 'Index'] as const;

/** What a change puts somewhere else finds back to its place by this. */
export function placesOf(change: CChangesBase): () => void {
  const moved = change.IsContentChange() && change.IsAdd() ? (change as unknown as { Items: Thing[] }).Items : [];
  const places = moved
    .filter(holderOf)
    .map(
      (thing) =>
        [
          thing,
          links.filter((name) => name in thing).map((name) => [name, (thing as Record<string, unknown>)[name]]),
        ] as const,
    );
  return () => {
    for (const [thing, place] of places) Object.assign(thing, Object.fromEntries(place));
  };
}

const typeOf = (value: unknown): number | null =>
  (value as { getObjectType?(): number } | null)?.getObjectType?.() ?? null;

/**
 * Gives an object a part, as others have done. Takes that back, and answers false, where the part is of another kind than
 * the one that it replaces, or where things are inside themselves from then on.
 */
export function loadPart(change: CChangesBaseProperty<object, unknown>, color?: ChangeColor): boolean {
  const { Class: owner, New: part } = change;
  const kind = typeOf(part);
  const before = kind === null ? {} : ({ ...owner } as Record<string, unknown>);
  change.Load(color);
  if (kind === null) return true;
  const names = Object.keys(before).filter((name) => (owner as Record<string, unknown>)[name] === part);
  const replaced = names.map((name) => before[name]).find((one) => typeOf(one) !== null && typeOf(one) !== kind);
  if (!replaced && !isWithin(owner, new Set())) return true;
  change.Old = replaced ?? before[names[0]!];
  change.Undo();
  return false;
}

function isIn(document: object | null, thing: Thing): boolean {
  let one = thing;
  for (let depth = 0; depth < deepest; depth++) {
    const holder = holderOf(one);
    if (!holder) return one === document || isSlide(one);
    if (Array.isArray(holder.Content) && !holder.Content.includes(one)) return false;
    one = holder;
  }
  return true;
}

/** Whether something that stands in the document has what it can't be without, and nothing twice. */
function isWhole(thing: Thing): boolean {
  const list = listOf(thing);
  if (isParagraph(thing)) {
    const last = list.at(-1);
    // What was moved whole has a mark behind that end.
    const end = last && listOf(last).findLast(({ Type }) => Type !== para_RevisionMove);
    if (!last?.IsRun?.() || !end?.IsParaEnd?.()) return false;
  } else if (!list.length && [isText, isTable, isRow].some((isFilled) => isFilled(thing))) return false;
  return new Set(list).size === list.length && list.every((one) => !isBlock(one) || holderOf(one) === thing);
}

/** Whether changes that others have made leave whole what they have touched. */
export function leaveWhole(changes: readonly CChangesBase[], document: object | null): boolean {
  const touched = new Set(changes.flatMap((change) => (change.IsContentChange() ? [change.Class as Thing] : [])));
  // A run's items say nothing of the whole: the paragraph does.
  const wholes = new Set([...touched].map((thing) => (isParagraphItem(thing) ? (thing.Paragraph ?? thing) : thing)));
  return [...wholes].every((thing) => isOther(thing) || isWhole(thing) || !isIn(document, thing));
}
