import type { CDocumentContentBase } from '../content/CDocumentContentBase.ts';
import { withoutReachedEnd } from '../content/reachedEnd.ts';
import type { CDocumentContentElementBase } from '../document/CDocumentContentElementBase.ts';
import type { BlockContainer } from '../document/documentServices.ts';
import { dateFormatOf } from '../fields/CPresentationField.ts';
import { englishUS } from '../fields/dateText.ts';
import type { Paragraph } from '../paragraph/Paragraph.ts';
import type { CTableCell } from '../table/cell/CTableCell.ts';
import { BlocksControl } from './BlocksControl.ts';
import { CBlockLevelSdt } from './CBlockLevelSdt.ts';
import type { ContentControl } from './ContentControl.ts';
import { ControlAround, controlsBetween, surround } from './ControlAround.ts';
import { CSdtPr } from './CSdtPr.ts';
import { CSdtCheckBoxPr, CSdtComboBoxPr, CSdtDatePickerPr } from './sdtRecords.ts';

/** What people can put into a text. */
export type ControlKind =
  'text' | 'richText' | 'picture' | 'comboBox' | 'dropDownList' | 'date' | 'checkBox' | 'equation';

interface Place {
  readonly content: CDocumentContentBase;
  readonly index: number;
}

/** The texts that an element stands in, and where: from the innermost on. */
function placesOf(start: CDocumentContentElementBase): Place[] {
  const places: Place[] = [];
  for (let element: CDocumentContentElementBase | null = start; element?.Parent; ) {
    const parent: BlockContainer = element.Parent;
    places.push({ content: parent as unknown as CDocumentContentBase, index: element.Index });
    const owner: object | null = parent.GetParent?.() ?? null;
    if (parent.IsTableCellContent()) element = (owner as CTableCell).GetTable();
    else element = parent.IsBlockLevelSdtContent?.() ? (owner as CBlockLevelSdt) : null;
  }
  return places;
}

/** Sections end in the text of the document alone: the blocks stay there. Null where another control ends among them. */
function surroundInPlace(blocks: readonly CDocumentContentElementBase[]): BlocksControl | null {
  const outer = blocks.reduce((controls, block) => controlsBetween({ controls }, block), blocks[0]!.controls);
  const all = new Set<object>(blocks);
  const isWhole = ({ control }: ControlAround): boolean => control?.isAroundAll?.(all) !== false;
  if (!blocks.every(({ controls }) => controls.slice(outer.length).every(isWhole))) return null;
  const around = new ControlAround([]);
  around.changed = new CSdtPr();
  around.control = new BlocksControl(blocks[0]!, around, around.changed);
  for (const block of blocks) surround(block, [...outer, around, ...block.controls.slice(outer.length)]);
  return around.control as BlocksControl;
}

/** Puts a control around all blocks from one paragraph to another. */
function surroundBlocks(first: Paragraph, last: Paragraph): ContentControl | null {
  const ends = placesOf(last);
  const start = placesOf(first).find(({ content }) => ends.some((end) => end.content === content));
  const end = ends.find(({ content }) => content === start?.content);
  if (!start || !end) return null;
  const { content, index } = start;
  const blocks = content.Content.slice(index, end.index + 1);
  if (blocks.some((block) => block.GetAllSectPrParagraphs().length > 0)) return surroundInPlace(blocks);
  const control = new CBlockLevelSdt(first.LogicDocument ?? null);
  content.RemoveSelection();
  content.AddToContent(index, control, false);
  content.RemoveFromContent(index + 1, blocks.length, true);
  const { Content: inner } = control;
  const own = inner.Content.length;
  for (const [at, block] of blocks.entries()) inner.AddToContent(at, block, false);
  inner.RemoveFromContent(blocks.length, own, true);
  return control;
}

/** What a control goes around: all of a table that is selected with text beside it. */
function getSelected(content: CDocumentContentBase): readonly Paragraph[] {
  const elements = withoutReachedEnd(content.IsSelectionUse() ? content.getSelectedElements() : []);
  if (elements.length > 1)
    return elements.flatMap((element) => element.GetAllParagraphs({ All: true, Shapes: false }, []));
  return elements.length ? withoutReachedEnd(content.GetAllParagraphs({ Selected: true })) : [];
}

function makeAround(content: CDocumentContentBase, isRich: boolean): ContentControl | null {
  const selected = getSelected(content);
  const isOfLines = selected.length > 1 || (isRich && content.isOverWholeLines());
  if (isOfLines) return isRich ? surroundBlocks(selected[0]!, selected.at(-1)!) : null;
  const paragraph = selected[0] ?? content.GetCurrentParagraph(true);
  // An empty paragraph becomes the place for a text of any length.
  if (!isRich || !paragraph?.IsEmpty()) return paragraph?.AddContentControl() ?? null;
  const control = surroundBlocks(paragraph, paragraph);
  control?.private_ReplaceContentWithPlaceHolder(false);
  return control;
}

const usualForms = Array.from({ length: 13 }, (_, index) => `datetime${index + 1}`);

/**
 * Dates are written as the language of the text around them writes them. One that is there already keeps its day, and its form
 * if that is a usual one.
 */
function dateAsWritten(LangId: number, written: string): CSdtDatePickerPr {
  const ways = usualForms.map((form) =>
    Object.assign(new CSdtDatePickerPr(), { LangId, DateFormat: dateFormatOf(form, LangId) }),
  );
  const way = ways.find((one) => one.readDay(written)) ?? ways[0]!;
  way.SetFullDate(way.readDay(written));
  return way;
}

/** A list begins with the entry that was selected for it. */
function listOf(written: string): CSdtComboBoxPr {
  const choices = new CSdtComboBoxPr();
  if (written) choices.AddItem(written, written);
  return choices;
}

/** Whether a control goes on with what is selected: a chosen text is text alone. */
function keepsSelected(content: CDocumentContentBase, kind: ControlKind): boolean {
  if (kind === 'text' || kind === 'richText') return true;
  const isChosen = kind === 'comboBox' || kind === 'dropDownList' || kind === 'date';
  return isChosen && Boolean(content.GetSelectedText(true, { Numbering: false })?.trim());
}

/** Makes a control of what is selected, or an empty one at the cursor. Null where none can be. */
export function makeControl(content: CDocumentContentBase, kind: ControlKind): ContentControl | null {
  if (!keepsSelected(content, kind)) content.makeRoom();
  const language = content.GetCalculatedTextPr()?.Lang?.Val ?? englishUS;
  const textPr = content.GetDirectTextPr();
  const control = makeAround(content, kind === 'richText');
  if (!control) return null;
  const written = control.IsPlaceHolder() ? '' : control.GetInnerText();
  // What somebody will type in it looks as the text around.
  if (textPr && control.IsPlaceHolder()) control.SetDefaultTextPr(textPr.Copy());
  if (kind === 'text') control.SetContentControlText(true);
  else if (kind === 'checkBox') control.ApplyCheckBoxPr(new CSdtCheckBoxPr());
  else if (kind === 'comboBox') control.SetComboBoxPr(listOf(written));
  else if (kind === 'dropDownList') control.SetDropDownListPr(listOf(written));
  else if (kind === 'date') control.SetDatePickerPr(dateAsWritten(language, written));
  else if (kind === 'equation') control.ApplyContentControlEquationPr();
  else if (kind === 'picture') {
    control.SetPicturePr(true);
    control.private_UpdatePictureContent();
  }
  // What the empty control says depends on its kind.
  if (control.IsPlaceHolder() && kind !== 'picture') control.private_ReplaceContentWithPlaceHolder(false, true);
  return control;
}
