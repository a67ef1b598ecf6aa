/*
 * Gives scripts the methods of content controls, both those in a line and those around blocks, and
 * of the lists that some of them offer. Methods that suit both kinds stand in `common` and are
 * spread into both method tables. Changes to content first ask whether the control can be edited,
 * then clear away a placeholder, and only then add something. Lists are changed through
 * `changeList`, which gives the control an altered copy, and list entries find their item again by
 * its value.
 */
import { c_oKweSdtLockType } from '../../common/base/codes/binary/documentControls.ts';
import {
  anything,
  argument,
  called,
  flag,
  ifGiven,
  oneOf,
  text,
  whole,
  wrapped,
  written,
} from '../../common/builder/arguments.ts';
import { ApiColor, componentsOf } from '../../common/builder/color.ts';
import { pictureOf } from '../../common/builder/pictures.ts';
import { addWrapperMethods, methodFor, Wrapper } from '../../common/builder/wrapper.ts';
import { CDocumentColorA } from '../../common/formatting/CDocumentColor.ts';
import { getNaturalSize } from '../../common/images/getNaturalSize.ts';
import type { CDocumentContent } from '../content/CDocumentContent.ts';
import { BlocksControl } from '../controls/BlocksControl.ts';
import { CBlockLevelSdt } from '../controls/CBlockLevelSdt.ts';
import { CellControl } from '../controls/CellControl.ts';
import { CInlineLevelSdt } from '../controls/CInlineLevelSdt.ts';
import type { ContentControl } from '../controls/ContentControl.ts';
import { putPicture } from '../controls/pictureContent.ts';
import type { CSdtComboBoxPr } from '../controls/sdtRecords.ts';
import type { CDocumentContentElementBase } from '../document/CDocumentContentElementBase.ts';
import { outerControls } from '../document/forms/findControl.ts';
import type { Paragraph } from '../paragraph/Paragraph.ts';
import { commentArguments, commentOn } from './comments.ts';
import { size } from './drawingMethods.ts';
import {
  ApiBlockLvlSdt,
  ApiDocumentContent,
  ApiInlineLvlSdt,
  ApiTable,
  type BlockElement,
  blockElements,
  blockOf,
  insertBlock,
  isWithin,
  itemOf,
  type ParagraphElement,
  paragraphElements,
  private_GetLogicDocument,
  private_GetSupportedParaElement,
  ToApiContentControl,
  ToApiForm,
} from './frame.ts';
import { isPlaced, pushText, replaceBlock, searchArguments, searchParagraph } from './paragraph.ts';

const refused = { refused: false };

const locks = {
  unlocked: c_oKweSdtLockType.Unlocked,
  contentLocked: c_oKweSdtLockType.ContentLocked,
  sdtContentLocked: c_oKweSdtLockType.SdtContentLocked,
  sdtLocked: c_oKweSdtLockType.SdtLocked,
} as const;

/** Forms are closed for people who make them, not for scripts. */
export function withoutFormLock<Result>(control: ContentControl, run: () => Result): Result {
  control.SkipFillingFormModeCheck(true);
  try {
    return run();
  } finally {
    // Runs even when `run` throws, so an error in a script's call can't leave the check switched
    // off.
    control.SkipFillingFormModeCheck(false);
  }
}

/**
 * Asks under the same exemption, so that a form's filling mode alone doesn't turn a script's edit
 * down.
 */
export const canBeEdited = (control: ContentControl): boolean => withoutFormLock(control, () => control.CanBeEdited());

/** Nobody writes into a picture, but another one can take its place unless a lock forbids it. */
function canTakePicture(control: ContentControl): boolean {
  // Two exemptions are nested here: this one for special controls, and the one for forms that
  // `canBeEdited` adds. Both are taken back before the answer is returned.
  control.SkipSpecialContentControlLock(true);
  try {
    return canBeEdited(control);
  } finally {
    control.SkipSpecialContentControlLock(false);
  }
}

/** What an empty control asks for goes before anything else comes. */
export function clearPlaceholder(control: CInlineLevelSdt): void {
  // A control with real content is left alone, so callers can call this before each insertion.
  // Afterwards the content may be shorter, and positions worked out earlier may no longer fit.
  if (!control.IsPlaceHolder()) return;
  control.RemoveFromContent(0, control.Content.length);
  control.SetShowingPlcHdr(false);
}

/**
 * Finds the nearest control around this one that has a wrapper, or null. A `BlocksControl` takes
 * the first of its outer controls; the others search their document position.
 */
function parentControl(control: ContentControl): Wrapper | null {
  if (control instanceof BlocksControl) {
    const [outer] = outerControls(control);
    return outer ? ToApiContentControl(outer) : null;
  }
  // A `CellControl` is looked up through the table of its cell, since the search needs an object
  // with a position in the document.
  const placed =
    control instanceof CellControl ? control.cell.GetTable()! : (control as CInlineLevelSdt | CBlockLevelSdt);
  const around = placed.GetDocumentPositionFromObject();
  // Goes through the position from its end, so the nearest surroundings are asked first. The copy
  // keeps `reverse` from turning the original array round.
  for (const { Class } of [...around].reverse()) {
    // A control in the line is itself part of the position, whereas the block kinds are reached
    // through the parent of a class on the way.
    if (Class instanceof CInlineLevelSdt) return ToApiContentControl(Class);
    const parent = (Class as { GetParent?(): object | null }).GetParent?.() ?? null;
    const found = parent && ToApiContentControl(parent);
    if (found) return found;
  }
  return null;
}

function selectControl(control: ContentControl): boolean {
  // Drops the old selection before the control selects itself. The constant true lets this serve
  // as the `select` function of `commentOn`.
  private_GetLogicDocument().RemoveSelection();
  control.SelectContentControl();
  return true;
}

const byte = whole(0, 255, 0);
/**
 * The first argument decides how the rest is read: a number is the red part, while an `ApiColor`
 * stands for the whole colour.
 */
const colorWithAlpha = [
  called(
    'colorOrRed',
    argument<ApiColor | number>(
      'ApiColor | number',
      (value) => (value instanceof ApiColor || typeof value === 'number' ? value : undefined),
      0,
    ),
  ),
  called('green', byte),
  called('blue', byte),
  called('alpha', whole(0, 255, 255)),
] as const;
/**
 * With 255, 0, 0, 128 the four numbers are used as they are. With an `ApiColor` all four parts,
 * alpha included, come from it, and `g`, `b` and `a` are ignored.
 */
function colorA(first: ApiColor | number, g: number, b: number, a: number): CDocumentColorA {
  if (typeof first === 'number') return new CDocumentColorA(first, g, b, a);
  const given = componentsOf(first);
  return new CDocumentColorA(given.r, given.g, given.b, given.a);
}

/** Puts something into a control in the line; false where its lock forbids it or it stands elsewhere. */
function insert(control: CInlineLevelSdt, element: ParagraphElement, position: number): boolean {
  // All refusals come before `clearPlaceholder`, so a refused element leaves the control as it
  // was.
  if (!canBeEdited(control) || isPlaced(element) || isWithin(control, itemOf(element))) return false;
  if (position < 0 || position > control.Content.length) return false;
  clearPlaceholder(control);
  // The position was checked against the length before the placeholder went. If the placeholder
  // was one element and the position 1, the content is now empty and the position becomes 0.
  control.AddToContent(Math.min(position, control.Content.length), itemOf(element));
  return true;
}

const inline = methodFor<ApiInlineLvlSdt>();
/**
 * Typed for the control in the line, but also spread into the methods of `ApiBlockLvlSdt`.
 * Whatever is added here may use only what every kind of `Sdt` offers.
 */
const common = {
  GetTag: inline([], ({ Sdt }) => Sdt.GetTag()),
  GetAlias: inline([], ({ Sdt }) => Sdt.GetAlias()),
  SetTag: inline(
    [text()],
    ({ Sdt }, tag) => {
      Sdt.SetTag(tag);
      return true;
    },
    refused,
  ),
  SetAlias: inline(
    [text()],
    ({ Sdt }, alias) => {
      Sdt.SetAlias(alias);
      return true;
    },
    refused,
  ),
  SetLock: inline(
    [oneOf<number>(locks)],
    ({ Sdt }, lock) => {
      Sdt.SetContentControlLock(lock);
      return true;
    },
    refused,
  ),
  /** Whoever wants to keep what the control holds says so. */
  Delete: inline([ifGiven(flag(false))], ({ Sdt }, isContentKept) =>
    withoutFormLock(Sdt, () => private_GetLogicDocument().removeControl(Sdt, !isContentKept)),
  ),
  GetParentContentControl: inline([], ({ Sdt }) => parentControl(Sdt)),
  AddComment: inline(commentArguments, ({ Sdt }, ...said) =>
    Sdt.IsInDocument() ? commentOn(() => selectControl(Sdt), ...said) : null,
  ),
};

addWrapperMethods('ApiInlineLvlSdt', ApiInlineLvlSdt, 'inlineLvlSdt', {
  ...common,
  /** The form that the control is; null for one that is none. */
  GetForm: inline([], ({ Sdt }) => ToApiForm(Sdt)),
  GetText: inline([], ({ Sdt }) => (Sdt.IsPlaceHolder() ? '' : Sdt.GetInnerText())),
  GetElementsCount: inline([], ({ Sdt }) => Sdt.Content.length),
  GetElement: inline([whole()], ({ Sdt }, index) =>
    Sdt.Content[index] ? private_GetSupportedParaElement(Sdt.Content[index]) : null,
  ),
  AddElement: inline(
    [wrapped<ParagraphElement>(paragraphElements), whole(undefined, undefined, Number.NaN)],
    ({ Sdt }, element, position) => insert(Sdt, element, Number.isNaN(position) ? Sdt.Content.length : position),
    refused,
  ),
  Push: inline(
    [wrapped<ParagraphElement>(paragraphElements)],
    ({ Sdt }, element) => insert(Sdt, element, Sdt.Content.length),
    refused,
  ),
  AddText: inline([written('')], ({ Sdt }, value) => {
    if (!canBeEdited(Sdt)) return false;
    clearPlaceholder(Sdt);
    // A control without a paragraph still needs a run, so one is made through a new paragraph that
    // isn't itself inserted here.
    const run = Sdt.Paragraph?.createRun() ?? private_GetLogicDocument().createParagraph().createRun();
    // The copy keeps the run from sharing one properties object with the control's defaults.
    run.Set_Pr(Sdt.GetDefaultTextPr().Copy());
    run.AddText(value);
    Sdt.AddToContent(Sdt.Content.length, run);
    return true;
  }),
  GetDropdownList: inline([], ({ Sdt }) => (listPr(Sdt) ? new ApiContentControlList(Sdt) : null)),
  SetBorderColor: inline(colorWithAlpha, ({ Sdt }, ...given) => {
    Sdt.setBorderColor(colorA(...given));
    return true;
  }),
  SetBackgroundColor: inline(colorWithAlpha, ({ Sdt }, ...given) => {
    Sdt.setShdColor(colorA(...given));
    return true;
  }),
  SetPictureSize: inline(
    [size, size],
    ({ Sdt }, width, height) => {
      // Only the first picture among the drawings is resized; a control that isn't a picture
      // control gives false.
      const drawing = Sdt.IsPicture() ? Sdt.GetAllDrawingObjects().find((one) => one.IsPicture()) : undefined;
      if (!drawing) return false;
      // The size is kept in two places, the transform of the graphic object and the extent of the
      // drawing, and both must be given the same width and height.
      drawing.GraphicObj?.spPr?.xfrm?.setExtX(width);
      drawing.GraphicObj?.spPr?.xfrm?.setExtY(height);
      drawing.setExtent(width, height);
      return true;
    },
    refused,
  ),
  SetPicture: inline(
    [text()],
    ({ Sdt }, address) => {
      // The checks come first, so the address isn't looked up for a control that can't take a
      // picture. Without a usable name the old picture stays.
      const name = Sdt.IsPicture() && canTakePicture(Sdt) ? pictureOf(address) : null;
      if (!name) return false;
      putPicture(Sdt, { name, size: getNaturalSize(name) });
      return true;
    },
    refused,
  ),
});

type BlockControl = ApiBlockLvlSdt['Sdt'];

/** Around several cells there is more than one; around the end of a section stands none of its own. */
function textsOf(control: BlockControl): CDocumentContent[] {
  if (control instanceof BlocksControl) return [];
  return control instanceof CellControl ? control.cells.map(({ Content }) => Content) : [control.Content];
}
/**
 * Flattens the control to its top blocks: the members of a `BlocksControl`, or the blocks of all
 * its cells or of its single content. Searches and the list of tables go through this.
 */
const blocksOf = (control: BlockControl): readonly CDocumentContentElementBase[] =>
  control instanceof BlocksControl ? control.members : textsOf(control).flatMap(({ Content }) => Content);

function controlsWithin(control: BlockControl): ContentControl[] {
  if (!(control instanceof BlocksControl)) return textsOf(control).flatMap((text) => text.GetAllContentControls());
  // A `BlocksControl` has no content of its own to ask, so every control of the document is tested
  // for having this one among its outer controls.
  const all = private_GetLogicDocument().GetAllContentControls();
  return all.filter((one) => one !== control && [...outerControls(one)].includes(control));
}

/** Where what comes last goes. */
const blocksIn = (control: BlockControl): number =>
  control instanceof BlocksControl ? control.members.length : control.Content.Content.length;

/**
 * Puts a block into a control and tells whether it worked. An empty control ignores the position,
 * because the new block takes the place of the placeholder.
 */
function insertIntoBlock(control: BlockControl, element: BlockElement, position: number): boolean {
  if (!control.CanBeEdited()) return false;
  if (control instanceof BlocksControl) {
    const block = blockOf(element);
    // A block that its parent already lists is refused, so the same block can't end up in two
    // places.
    const isThere = (block?.Parent as { Content?: readonly object[] } | null | undefined)?.Content?.includes(block!);
    return block !== null && !isThere && control.addBlock(block, position);
  }
  const { Content: content } = control;
  if (!control.IsPlaceHolder()) return insertBlock(content, element, position);
  // The new block goes in before the old ones leave, so the content is never empty and a failed
  // insertion keeps the placeholder. With one placeholder paragraph, `old` is 1: after the
  // insertion there are two blocks, and the one at index 1 is removed.
  const old = content.Content.length;
  if (!insertBlock(content, element, 0)) return false;
  content.RemoveFromContent(1, old);
  control.SetShowingPlcHdr(false);
  return true;
}

const block = methodFor<ApiBlockLvlSdt>();
addWrapperMethods('ApiBlockLvlSdt', ApiBlockLvlSdt, 'blockLvlSdt', {
  ...common,
  GetContent: block([], ({ Sdt }) => (Sdt instanceof BlocksControl ? null : new ApiDocumentContent(Sdt.Content))),
  GetText: block([], ({ Sdt }) => (Sdt.IsPlaceHolder() ? '' : Sdt.GetInnerText())),
  GetAllContentControls: block([], ({ Sdt }) => controlsWithin(Sdt).flatMap((one) => ToApiContentControl(one) ?? [])),
  GetAllTablesOnPage: block([whole(0)], ({ Sdt }, page) => {
    // Which tables stand on a page depends on the layout, so that is brought up to date first.
    private_GetLogicDocument().RecalculateAllAtOnce();
    return blocksOf(Sdt)
      .flatMap((one) => one.GetAllTablesOnPage(page))
      .map(({ Table }) => new ApiTable(Table));
  }),
  Push: block(
    [wrapped<BlockElement>(blockElements)],
    ({ Sdt }, element) => insertIntoBlock(Sdt, element, blocksIn(Sdt)),
    refused,
  ),
  AddElement: block(
    [wrapped<BlockElement>(blockElements), whole()],
    ({ Sdt }, element, position) => insertIntoBlock(Sdt, element, position),
    refused,
  ),
  AddText: block([written('')], ({ Sdt }, value) => {
    if (!Sdt.CanBeEdited()) return false;
    if (Sdt instanceof BlocksControl) {
      // A `BlocksControl` gets the text as a new paragraph of its own after its last member.
      const paragraph = private_GetLogicDocument().createParagraph();
      paragraph.MakeSingleRunParagraph(true).AddText(value);
      return Sdt.addBlock(paragraph, Sdt.members.length);
    }
    const { Content: content } = Sdt;
    // Must be read before the placeholder is replaced, as the choice of paragraph below depends on
    // what the control was before.
    const isEmpty = Sdt.IsPlaceHolder();
    if (isEmpty) Sdt.ReplacePlaceHolderWithContent();
    const first = content.Content[0];
    // A control that was empty gets the text in its first paragraph, which avoids a blank one in
    // front. Otherwise, or when the first block is no paragraph, a new paragraph is added at the
    // end.
    let paragraph = isEmpty && first?.IsParagraph() ? (first as Paragraph) : null;
    if (!paragraph) {
      paragraph = content.createParagraph();
      content.Internal_Content_Add(content.Content.length, paragraph);
    }
    pushText(paragraph, value);
    return true;
  }),
  Search: block(
    searchArguments,
    ({ Sdt }, ...sought) =>
      blocksOf(Sdt)
        .flatMap((one) => one.GetAllParagraphs({ All: true }))
        .flatMap((one) => searchParagraph(one, ...sought)),
    { refused: [] },
  ),
  ReplaceByElement: block(
    [wrapped<BlockElement>(blockElements)],
    ({ Sdt }, element) => Sdt instanceof CBlockLevelSdt && Sdt.CanBeDeleted() && replaceBlock(Sdt, element),
    refused,
  ),
});

// Lists to choose from

export const listPr = (control: CInlineLevelSdt): CSdtComboBoxPr | undefined =>
  control.GetComboBoxPr() ?? control.GetDropDownListPr();

/** Changes a copy of the list, and gives the control that. */
export function changeList(control: CInlineLevelSdt, change: (list: CSdtComboBoxPr) => boolean): boolean {
  const next = listPr(control)?.Copy();
  // When `change` returns false the copy is dropped, and the control keeps its list as it was.
  if (!next || !change(next)) return false;
  // The setter has to match the kind of list the copy came from.
  if (control.IsComboBox()) control.SetComboBoxPr(next);
  else control.SetDropDownListPr(next);
  return true;
}

export class ApiContentControlList extends Wrapper {
  constructor(readonly Sdt: CInlineLevelSdt) {
    super();
  }
}

/**
 * Holds the text and value as they were when the entry was fetched. Only `changeEntry` updates
 * them, so the item itself must be looked up through `index`.
 */
export class ApiContentControlListEntry extends Wrapper {
  constructor(
    readonly Sdt: CInlineLevelSdt,
    readonly Parent: ApiContentControlList,
    public Text: string,
    public Value: string,
  ) {
    super();
  }

  /**
   * Searches by value on each call, so the entry still finds its item after others are added or
   * removed. It gives -1 once the value or the list is gone. `SetValue` refuses a value that the
   * list already has, since the first match wins.
   */
  get index(): number {
    return listPr(this.Sdt)?.ListItems.findIndex(({ Value }) => Value === this.Value) ?? -1;
  }
}

const list = methodFor<ApiContentControlList>();
addWrapperMethods('ApiContentControlList', ApiContentControlList, 'contentControlList', {
  GetElementsCount: list([], ({ Sdt }) => listPr(Sdt)?.GetItemsCount() ?? 0),
  Add: list(
    [text(), text(''), whole(undefined, undefined, -1)],
    ({ Sdt }, shown, value, position) =>
      shown !== '' &&
      changeList(Sdt, (items) => {
        // The length before the addition is the index at which the new item is expected.
        const { length } = items.ListItems;
        if (!items.AddItem(shown, value || shown)) return false;
        // Takes the new item off the end and puts it where it was asked for. With three items and
        // position 1 it moves from index 3 to 1; -1 or 9 leaves it last.
        const [added] = items.ListItems.splice(length, 1);
        items.ListItems.splice(position < 0 || position > length ? length : position, 0, added!);
        return true;
      }),
    refused,
  ),
  GetItem: list([anything()], (own, index) => {
    // Unlike the other list methods, this one throws on a bad index. Negative, fractional and NaN
    // indexes find no item and end in the range error.
    const items = listPr(own.Sdt);
    if (typeof index !== 'number') throw new Error('Index must be a number');
    if (!items?.ListItems[index]) throw new Error('Index out of list range');
    return new ApiContentControlListEntry(own.Sdt, own, items.GetItemDisplayText(index), items.GetItemValue(index));
  }),
});

const entry = methodFor<ApiContentControlListEntry>();

/** Gives an item another text or another value; the control shows it then. */
function changeEntry(own: ApiContentControlListEntry, shown: string, value: string): boolean {
  // Read before anything changes, because the getter searches by the old value. An entry that is
  // gone or has an empty value is refused.
  const { index } = own;
  if (index < 0 || own.Value === '') return false;
  const isChanged = changeList(own.Sdt, (items) => {
    // The item is copied too, then swapped in at the same index, so its place in the list stays.
    const item = items.ListItems[index]!.Copy();
    Object.assign(item, { DisplayText: shown, Value: value });
    items.ListItems.splice(index, 1, item);
    return true;
  });
  // The entry has to take the new value as well, or `index` would go on searching for the old one.
  Object.assign(own, { Text: shown, Value: value });
  own.Sdt.SelectListItem(value);
  return isChanged;
}

addWrapperMethods('ApiContentControlListEntry', ApiContentControlListEntry, 'contentControlListEntry', {
  GetText: entry([], ({ Text }) => Text),
  GetValue: entry([], ({ Value }) => Value),
  GetIndex: entry([], ({ index }) => index),
  Select: entry([], (own) => {
    if (own.index < 0) return false;
    own.Sdt.SelectListItem(own.Value);
    return true;
  }),
  Delete: entry([], (own) => {
    // Takes the index once, while the item is still in the list.
    const { index, Sdt } = own;
    if (index < 0) return false;
    changeList(Sdt, (items) => items.ListItems.splice(index, 1).length > 0);
    // Reads the list again, since `changeList` has given the control a new copy. The first item
    // left becomes the selected one; an empty list brings back the placeholder.
    const first = listPr(Sdt)?.ListItems[0];
    if (first) Sdt.SelectListItem(first.Value);
    else Sdt.ReplaceContentWithPlaceHolder(false, true);
    return true;
  }),
  SetText: entry([text()], (own, shown) => changeEntry(own, shown, own.Value), refused),
  SetValue: entry(
    [text()],
    (own, value) =>
      value !== own.Value &&
      !listPr(own.Sdt)?.ListItems.some((item) => item.Value === value) &&
      changeEntry(own, own.Text, value),
    refused,
  ),
});
