/*
 * Gives scripts the methods of a paragraph, with helpers for moving blocks, searching and making
 * fields. The last item of a paragraph's `Content` is its mark, so new items go in before it and
 * counts and bounds work with `length - 1`. A block's place is its `Parent` and `Index`, and the
 * helpers compare the block with what stands at that index before they take it out. Formatting of
 * text is applied to the paragraph as a whole, while paragraph formatting is changed in a copy and
 * written back. Searching goes through the document's one search engine and replaces what was
 * sought there before.
 */
import { search_Common } from '../../common/base/codes/searchKinds.ts';
import {
  anything,
  argument,
  called,
  number,
  text,
  whole,
  wrapped,
  written,
  writtenText,
} from '../../common/builder/arguments.ts';
import { colorArguments, givenColor } from '../../common/builder/color.ts';
import { logError } from '../../common/builder/run.ts';
import { addWrapperMethods, methodFor } from '../../common/builder/wrapper.ts';
import type { CParaPr } from '../../common/formatting/paragraph/CParaPr.ts';
import type { CTextPr } from '../../common/formatting/text/CTextPr.ts';
import { ParaTextPr } from '../../common/formatting/text/ParaTextPr.ts';
import { CSearchSettings } from '../../common/search/CSearchSettings.ts';
import type { CDocumentContentBase } from '../content/CDocumentContentBase.ts';
import { CBlockLevelSdt } from '../controls/CBlockLevelSdt.ts';
import type { CDocumentContentElementBase } from '../document/CDocumentContentElementBase.ts';
import { codeOfMergeField } from '../document/commands/documentMailMerge.ts';
import { makeField } from '../fields/newField.ts';
import type { CParagraphContentBase } from '../paragraph/items/CParagraphContentBase.ts';
import type { Paragraph } from '../paragraph/Paragraph.ts';
import type { ParaRun } from '../run/ParaRun.ts';
import { CTableCell } from '../table/cell/CTableCell.ts';
import { commentArguments, commentOn } from './comments.ts';
import {
  ApiBlockLvlSdt,
  ApiDrawing,
  ApiHyperlink,
  ApiParagraph,
  ApiRun,
  ApiSection,
  type ApiTable,
  ApiTableCell,
  type BlockElement,
  blockElements,
  holderOf,
  insertBlock,
  isWithin,
  itemOf,
  type ParagraphElement,
  paragraphElements,
  private_GetLogicDocument,
  private_GetSupportedParaElement,
} from './frame.ts';
import { linkArguments, linkSettings } from './links.ts';
import { ApiNumberingLevel } from './numbering.ts';
import { ApiParaPr } from './paraPr.ts';
import { borrowSelection } from './personsSelection.ts';
import { type ApiRange, rangeOf, selectAllOf, selectForPerson } from './range.ts';
import { references } from './references.ts';
import { continueSection } from './section.ts';
import { readTextOptions, textOptions } from './textOptions.ts';
import { ApiTextPr, settersOfText } from './textPr.ts';
import { asRecorded, isOnSlides, setParaPr, setTextPr, textColorOf } from './values.ts';

/** Whether a paragraph stands in the text of the document itself, where sections end. */
export const isInDocument = (paragraph: Paragraph): boolean =>
  paragraph.isInDocumentFlow() && paragraph.IsUseInDocument();

/** Puts something before the paragraph's own mark, which stays last. */
export function private_PushElementToParagraph(paragraph: Paragraph, element: ParagraphElement): void {
  // In an empty paragraph the mark stands at 0, so the element goes in at 0 and pushes the mark to
  // 1.
  paragraph.AddToContent(paragraph.Content.length - 1, itemOf(element));
}

/** Whether something stands in the document, or anywhere else already. */
export const isPlaced = (element: ParagraphElement): boolean => {
  // Having a parent isn't enough: the item must also be listed in the parent's `Content`. Without
  // a parent, or with one that has no `Content`, the item counts as free.
  const parent = itemOf(element).GetParent() as { Content?: readonly object[] } | null;
  return parent?.Content?.includes(itemOf(element)) ?? false;
};

/**
 * A later run with text replaces the one found before, so the last one visited remains. The
 * callback returns false so that the walk goes on to the end.
 */
function lastRunWithText(paragraph: Paragraph): ParaRun | null {
  let found: ParaRun | null = null;
  paragraph.CheckRunContent((run) => {
    if (run.GetText()) found = run;
    return false;
  });
  return found;
}

/** New text looks as that before it. */
export function pushText(paragraph: Paragraph, value: string): ApiRun {
  const run = paragraph.createRun();
  run.AddText(value);
  // The look is chosen before the new run joins the paragraph; afterwards the run, which already
  // has its text, would be found as its own model. Without earlier text the mark's look serves,
  // and without a mark the run keeps its own.
  run.Set_Pr((lastRunWithText(paragraph) ?? paragraph.GetParaEndRun())?.Pr.Copy() ?? run.Pr);
  paragraph.AddToContent(paragraph.Content.length - 1, run);
  return new ApiRun(run);
}

/** All text of a paragraph takes the formatting, whatever is selected in it. */
export function formatParagraph(paragraph: Paragraph, values: Partial<CTextPr>): void {
  paragraph.SetApplyToAll(true);
  paragraph.Add(new ParaTextPr(values));
  // The switch stays on the paragraph until it is turned off; left on, later additions would also
  // be applied to the whole paragraph.
  paragraph.SetApplyToAll(false);
}

/** The nearest thing of a class that something stands in. */
export function ownerOf<Owner>(
  element: { GetDocumentPositionFromObject(): readonly { readonly Class: object }[] },
  Class: abstract new (...args: never[]) => Owner,
): Owner | null {
  // The list is copied before it is reversed, so the one returned stays as it was. Reversed, it
  // runs from the innermost step outwards, and the outermost one is left out. The parent of a step
  // is tested, not the step itself.
  for (const step of [...element.GetDocumentPositionFromObject()].reverse().slice(0, -1)) {
    const parent = (step.Class as { GetParent?(): unknown }).GetParent?.();
    if (parent instanceof Class) return parent;
  }
  return null;
}

export function parentControl(element: CDocumentContentElementBase): ApiBlockLvlSdt | null {
  const control = ownerOf(element, CBlockLevelSdt);
  return control && new ApiBlockLvlSdt(control);
}

/** Puts a block into a content control of its own, in its place where it has one. Slides have none. */
export function wrapInControl(element: ApiParagraph | ApiTable, isForControl: boolean): BlockElement | null {
  if (isOnSlides()) return null;
  const block = element instanceof ApiParagraph ? element.Paragraph : element.Table;
  const document = private_GetLogicDocument();
  const parent = block.Parent as CDocumentContentBase | null;
  // An index of -1 marks a block that stands nowhere, or whose `Index` doesn't lead back to it.
  // The block is then wrapped all the same, but the control isn't put into a text.
  const index = parent?.Content[block.Index] === block ? block.Index : -1;
  const control = new CBlockLevelSdt(document, parent ?? document);
  control.SetDefaultTextPr(document.GetDirectTextPr());
  // The block leaves its old text before it enters the control, so that it never stands in two
  // places. The control then takes the same index, which is free again.
  if (parent && index >= 0) parent.RemoveFromContent(index, 1, false);
  const content = control.GetContent();
  // The new control's content is emptied first, so that the block becomes all it holds.
  content.RemoveFromContent(0, content.Content.length, false);
  content.AddToContent(0, block);
  control.SetShowingPlcHdr(false);
  if (parent && index >= 0) parent.AddToContent(index, control, false);
  // The block is wrapped in both cases; the flag just decides which of the two the script gets
  // back.
  return isForControl ? new ApiBlockLvlSdt(control) : element;
}

/** Takes a block out of its text; nothing where it stands in none. */
export function removeBlock(block: CDocumentContentElementBase): boolean {
  const parent = block.Parent as CDocumentContentBase | null;
  // The test also covers a block without a parent, and keeps a neighbour from being removed when
  // `Index` is out of step.
  if (parent?.Content[block.Index] !== block) return false;
  parent.RemoveFromContent(block.Index, 1);
  return true;
}

/** Puts a new block in the place of another one. */
export function replaceBlock(block: CDocumentContentElementBase, element: BlockElement): boolean {
  const parent = block.Parent as CDocumentContentBase | null;
  const { Index: index } = block;
  // The new block goes in first, so a refused insertion leaves the old one where it was. With the
  // old block at 2, the new one takes 2 and the old one moves to 3; `removeBlock` therefore reads
  // `Index` afresh.
  if (parent?.Content[index] !== block || !insertBlock(parent, element, index)) return false;
  return removeBlock(block);
}

export const searchArguments = [
  called('sought', text()),
  called(
    'isMatchCase',
    argument('boolean', (value) => Boolean(value), false),
  ),
] as const;

/** The matches that a paragraph holds now: results of earlier searches don't know what the script has changed. */
export function searchParagraph(paragraph: Paragraph, sought: string, isMatchCase: boolean): ApiRange[] {
  const { SearchEngine: engine } = private_GetLogicDocument();
  // The engine is cleared and set even for an empty text, so the results of an earlier search are
  // gone in that case too.
  engine.Clear();
  engine.Set(searchSettings(sought, isMatchCase));
  if (!sought) return [];
  engine.searchParagraph(paragraph, search_Common);
  return foundRanges(paragraph);
}

export function searchSettings(sought: string, isMatchCase: boolean): CSearchSettings {
  const settings = new CSearchSettings();
  settings.SetText(sought);
  settings.SetMatchCase(isMatchCase);
  return settings;
}

/** A range lies in one paragraph: a word whose first letter stands large in another one is none. */
export const foundRanges = (paragraph: Paragraph): ApiRange[] =>
  Object.values(paragraph.SearchResults).flatMap(({ StartPos, EndPos, Id }) => {
    if (private_GetLogicDocument().SearchEngine.partsOf(Id).length > 1) return [];
    // Search results hold positions in the tree of items, while `rangeOf` takes places counted
    // through the paragraph. If it gives nothing for a match, the empty list drops that match.
    const [start, end] = [StartPos, EndPos].map((place) => paragraph.ConvertParaContentPosToRangePos(place));
    return rangeOf(paragraph, start, end) ?? [];
  });

/**
 * The little that `wrapInMergeField` needs, so that a container other than the paragraph itself
 * can hold the items.
 */
interface ItemHolder {
  AddToContent(position: number, item: CParagraphContentBase): void;
}

/** Makes some items a field for a letter to many, named after their text. They stay where they are. */
export function wrapInMergeField(
  paragraph: Paragraph,
  holder: ItemHolder,
  name: string,
  [first, last]: readonly [first: number, last: number],
): void {
  // The new field comes as one run whose last item ends the field. That item is moved into a
  // second run, after the closing sign, so that the wrapped items come to stand between the two
  // signs as the field's result.
  const { run: start } = makeField(paragraph, codeOfMergeField(name));
  const end = start.Content.at(-1)!;
  start.RemoveFromContent(start.Content.length - 1, 1);
  start.AddText('«');
  const close = paragraph.createRun();
  close.AddText('»');
  close.AddToContent(close.Content.length, end);
  // The closing run goes in first, because inserting the opening one shifts what follows. For
  // items 0 to 2 it lands at 3; then the opening run takes 0, the items move to 1 to 3 and the
  // closing run to 4.
  holder.AddToContent(last + 1, close);
  holder.AddToContent(first, start);
}

const paragraph = methodFor<ApiParagraph>();
/**
 * The script works on a copy, and a change reaches the paragraph through `set`. `getCompiled` asks
 * the paragraph anew at each call, so getters also see changes made by other means.
 */
const lookOf = ({ Paragraph: own }: ApiParagraph): ApiParaPr =>
  new ApiParaPr(own.Pr.Copy(), {
    set: (paraPr: CParaPr) => setParaPr(own, paraPr),
    getCompiled() {
      const { ParaPr } = own.Get_CompiledPr2(false);
      // Whether the alignment is mirrored is judged by the compiled direction, which need not be
      // set in the paragraph's own record.
      return asRecorded(ParaPr, own.isAlignmentMirrored(ParaPr.Bidi));
    },
  });

addWrapperMethods('ApiParagraph', ApiParagraph, 'paragraph', {
  ...settersOfText<ApiParagraph>(
    (own, values) => {
      // The paragraph is returned, so that a script can chain these calls.
      formatParagraph(own.Paragraph, values);
      return own;
    },
    (name) => name === 'SetHighlight',
  ),
  /** The colour of all text, given as a whole or in parts. */
  SetColor: paragraph(colorArguments, (own, ...given) => {
    formatParagraph(own.Paragraph, textColorOf(givenColor(...given)));
    return own;
  }),
  GetInternalId: paragraph([], ({ Paragraph: own }) => own.Id),
  GetText: paragraph([textOptions], ({ Paragraph: own }, options) =>
    own.GetText({ ...readTextOptions(options), ParaSeparator: '' }),
  ),
  GetParaPr: paragraph([], lookOf),
  /** The look of the paragraph's mark: that of its number, and of what is written into it while it is empty. */
  GetTextPr: paragraph(
    [],
    ({ Paragraph: own }) =>
      new ApiTextPr(own.TextPr.Value.Copy(), {
        set(textPr) {
          const mark = own.GetParaEndRun();
          // The look is kept twice, in the mark's run and in the paragraph's `TextPr`, and both
          // must change together. The latter gets a copy, so later changes to the script's record
          // don't slip into it.
          if (mark) setTextPr(mark, textPr);
          own.TextPr.Set_Value(textPr.Copy());
        },
      }),
  ),
  GetNumbering: paragraph([], ({ Paragraph: own }) => {
    // A paragraph without numbering gives null, and a missing level counts as the first, 0.
    const { NumId, Lvl = 0 } = own.GetNumPr() ?? {};
    const num = NumId ? private_GetLogicDocument().GetNumbering().GetNum(NumId) : null;
    return num && new ApiNumberingLevel(num, Lvl);
  }),
  SetNumbering: paragraph([wrapped([ApiNumberingLevel], null)], ({ Paragraph: own }, level) => {
    // Null, which also stands for an argument left out, takes the numbering away.
    if (level) own.ApplyNumPr(level.Num.GetId(), level.Lvl);
    else own.SetNumPr(null);
    return true;
  }),
  GetRange: paragraph([whole(0, undefined, 0), number(-1)], ({ Paragraph: own }, start, end) =>
    rangeOf(own, start, end),
  ),
  GetElementsCount: paragraph([], ({ Paragraph: own }) => own.Content.length - 1),
  GetElement: paragraph([whole()], ({ Paragraph: own }, index) => {
    const item = own.Content[index];
    // The mark isn't handed out: with three items in `Content`, indexes 0 and 1 can be reached, as
    // `GetElementsCount` says.
    return item && index < own.Content.length - 1 ? private_GetSupportedParaElement(item) : null;
  }),
  GetLastRunWithText: paragraph([], ({ Paragraph: own }) => {
    const run = lastRunWithText(own);
    return run && new ApiRun(run);
  }),
  AddText: paragraph([written('')], ({ Paragraph: own }, value) => pushText(own, value)),
  AddElement: paragraph(
    [wrapped<ParagraphElement>(paragraphElements), whole(undefined, undefined, Number.NaN)],
    ({ Paragraph: own }, element, position) => {
      const last = own.Content.length - 1;
      // NaN stands for a position left out, since 0 is a real one. `last` is the mark's index, so
      // inserting there still puts the element before the mark; one step further would put it
      // behind and is refused.
      const at = Number.isNaN(position) ? last : position;
      if (isPlaced(element) || at < 0 || at > last) return false;
      own.AddToContent(at, itemOf(element));
      return true;
    },
    { refused: false },
  ),
  Push: paragraph(
    [
      argument('string | number | ApiRun | ApiHyperlink | ApiInlineLvlSdt', (one) =>
        paragraphElements.some((Class) => one instanceof Class) ? (one as ParagraphElement) : writtenText(one),
      ),
    ],
    ({ Paragraph: own }, element) => {
      // Texts and numbers arrive here as strings and get a run of their own. An element that
      // already stands somewhere is refused, because one item can't be in two places.
      if (typeof element === 'string') pushText(own, element);
      else if (isPlaced(element)) return false;
      else private_PushElementToParagraph(own, element);
      return true;
    },
    { refused: false },
  ),
  AddDrawing: paragraph([wrapped([ApiDrawing])], ({ Paragraph: own }, { Drawing }) => {
    const holder = holderOf(Drawing);
    // Refused are drawings inside a group, those that already stand in a run, and a drawing that
    // holds this very paragraph, which would otherwise contain itself.
    if (!holder || Drawing.group || holder.Get_Run()?.Content.includes(holder) || isWithin(own, holder)) return null;
    const run = own.createRun();
    run.AddToContent(0, holder);
    own.AddToContent(own.Content.length - 1, run);
    // The holder's parent is the paragraph, not the run that carries it.
    holder.Set_Parent(own);
    return new ApiRun(run);
  }),
  AddComment: paragraph(commentArguments, ({ Paragraph: own }, ...said) =>
    own.IsUseInDocument() ? commentOn(() => selectAllOf(own, false), ...said) : null,
  ),
  AddHyperlink: paragraph(linkArguments, ({ Paragraph: own }, ...given) => {
    const settings = linkSettings(...given);
    if (!settings) return null;
    // This must come before `SelectAll`, which overwrites the selection that is being borrowed.
    // Bad arguments have already returned above, so they leave the selection alone.
    if (own.IsUseInDocument()) borrowSelection(private_GetLogicDocument());
    // `AddHyperlink` works on what is selected, so the whole paragraph is selected for it and
    // released again afterwards.
    own.SelectAll(1);
    const link = own.AddHyperlink(settings);
    own.RemoveSelection();
    return link && new ApiHyperlink(link);
  }),
  GetFontNames: paragraph([], ({ Paragraph: own }) => {
    // The names are collected as keys, so a font used by several items is listed once. Items that
    // have no text formatting are passed over.
    const names: Record<string, unknown> = {};
    own.Get_CompiledPr().TextPr.Document_Get_AllFontNames(names);
    for (const item of own.Content) item.Get_CompiledTextPr()?.Document_Get_AllFontNames(names);
    return Object.keys(names);
  }),
  GetParentContentControl: paragraph([], ({ Paragraph: own }) => parentControl(own)),
  GetParentTableCell: paragraph([], ({ Paragraph: own }) => {
    const cell = ownerOf(own, CTableCell);
    return cell && new ApiTableCell(cell);
  }),
  InsertInContentControl: paragraph([anything()], (own, kind) => wrapInControl(own, kind === 1)),
  InsertParagraph: paragraph(
    [
      argument('ApiParagraph | string', (one) =>
        typeof one === 'string' || one instanceof ApiParagraph ? one : undefined,
      ),
      text('after'),
      argument('boolean', (value) => value === true, false),
    ],
    (own, given, position, isForNew) => {
      const { Paragraph: beside } = own;
      const parent = beside.Parent as CDocumentContentBase | null;
      // A paragraph can't go into a text that lies within itself, such as that of a drawing it
      // holds.
      if (!parent || (given instanceof ApiParagraph && isWithin(parent, given.Paragraph))) return null;
      const added = typeof given === 'string' ? new ApiParagraph(parent.createParagraph()) : given;
      // A paragraph inserted beside itself stays where it is. Another one is first taken out of
      // its old place, if it has one.
      if (typeof given === 'string') pushText(added.Paragraph, given);
      else if (given.Paragraph === beside) return own;
      else removeBlock(given.Paragraph);
      // `Index` is read here, after the removal, since that may have shifted it. If the given
      // paragraph stood at 1 and this one at 4, this one is now at 3 and the other goes in at 4. A
      // position other than 'before' means after.
      parent.Internal_Content_Add(beside.Index + (position === 'before' ? 0 : 1), added.Paragraph);
      return isForNew ? added : own;
    },
  ),
  Search: paragraph(searchArguments, ({ Paragraph: own }, ...sought) => searchParagraph(own, ...sought), {
    refused: [],
  }),
  WrapInMailMergeField: paragraph([], ({ Paragraph: own }) => {
    if (isOnSlides()) return false;
    // The field is named after the text without its number, and `length - 2` leaves the mark
    // outside. In an empty paragraph the last index is -1: both runs go in at 0, the opening one
    // second, so it still comes first.
    wrapInMergeField(own, own, own.GetText({ Numbering: false, ParaSeparator: '' }), [0, own.Content.length - 2]);
    return true;
  }),
  ReplaceByElement: paragraph(
    [wrapped<BlockElement>(blockElements)],
    ({ Paragraph: own }, element) => replaceBlock(own, element),
    { refused: false },
  ),
  SetSection: paragraph(
    [wrapped([ApiSection])],
    ({ Paragraph: own }, { Section }) => {
      const document = private_GetLogicDocument();
      // A section can end in one place: the document's last section, or one that a paragraph
      // already carries, is refused.
      const isUsed =
        Section === document.SectPr || document.GetAllSectPrParagraphs().some((one) => one.Get_SectionPr() === Section);
      if (!isInDocument(own)) logError('Paragraph must be in a document.');
      if (!isInDocument(own) || isUsed) return false;
      // The section that holds the paragraph so far has to be looked up before the new one is set,
      // as the paragraph will then end the new section.
      continueSection(document.SectionsInfo.GetSectPrByElement(own), Section.Type);
      own.Set_SectionPr(Section);
      return true;
    },
    { refused: false },
  ),
  ...references,
  Select: paragraph([], ({ Paragraph: own }) => own.IsUseInDocument() && selectForPerson(own)),
  Delete: paragraph([], ({ Paragraph: own }) => removeBlock(own)),
  RemoveAllElements: paragraph([], ({ Paragraph: own }) => {
    // The count leaves out the mark, so an already empty paragraph loses nothing and still gives
    // true.
    own.RemoveFromContent(0, own.Content.length - 1);
    return true;
  }),
});
