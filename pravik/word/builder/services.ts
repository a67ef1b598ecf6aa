/*
 * Offers scripts what a document can do besides editing its text: conversion to HTML or Markdown,
 * watermarks, bookmarks, custom properties, comments, drawings, mail merge and replacement of the
 * whole content. Two tables of methods are exported, one for the document wrapper and one for the
 * api object, while the small wrapper classes for watermark settings and custom properties get
 * their methods here. Most methods fetch or receive the logic document, check their input and then
 * change it, answering false or null when they refuse. The one state kept between calls is
 * `before`, which remembers the person's identity and tracking mode while an assistant is at work.
 */
import {
  c_oKweRelativeFromH,
  c_oKweRelativeFromV,
  drawing_Anchor,
} from '../../common/base/codes/binary/documentDrawings.ts';
import { c_oVariantTypes } from '../../common/base/codes/binary/variantTypes.ts';
import { editor } from '../../common/base/globals.ts';
import { setUserColorById } from '../../common/base/userColors.ts';
import {
  anything,
  argument,
  called,
  flag,
  list,
  oneOf,
  options,
  text,
  whole,
  wrapped,
} from '../../common/builder/arguments.ts';
import { whenScriptFails } from '../../common/builder/run.ts';
import { addWrapperMethods, methodFor, Wrapper } from '../../common/builder/wrapper.ts';
import { CKweWatermarkProperties, c_oKweWatermarkType } from '../../common/format/interface/CKweWatermarkProperties.ts';
import { CreateKweColorCustom } from '../../common/format/interface/kwe_CColor.ts';
import type { CCustomProperties } from '../../common/properties/CCustomProperties.ts';
import type { VariantValue } from '../../common/properties/CVariant.ts';
import { CMarkdownConverter, type OutputKind } from '../../exchange/clipboard/CMarkdownConverter.ts';
import { mergeLetters } from '../api/forms/mailMergeApi.ts';
import { kwe_CTextPr } from '../interface/textRecords.ts';
import type { Api } from './api.ts';
import { bookmarkNamed } from './bookmarks.ts';
import { GetApiDrawing } from './drawingClasses.ts';
import { emus } from './drawingMethods.ts';
import { allDrawings, selectDrawings } from './drawings.ts';
import { type ApiDocument, ApiDocumentContent, ApiDrawing, holderOf, private_GetLogicDocument } from './frame.ts';
import { forgetSelection, giveSelectionBack } from './personsSelection.ts';
import { correctText } from './textCorrection.ts';
import { ApiDocumentVisitor } from './visitor.ts';

const document = methodFor<ApiDocument>();

/**
 * Anything but a real `true` counts as false, so a truthy value such as 1 does not keep the
 * placement in `ReplaceDrawing`.
 */
const isTrue = argument('boolean', (value) => value === true, false);
/**
 * The order is that in which `convert` takes its flags apart; moving one here without moving it
 * there would swap options silently, as all are booleans.
 */
const outputFlags = [
  called('htmlHeadings', flag(false)),
  called('base64img', flag(false)),
  called('demoteHeadings', flag(false)),
  called('renderHTMLTags', flag(true)),
] as const;

function convert(kind: OutputKind, ...flags: [boolean, boolean, boolean, boolean]): string {
  const [htmlHeadings, base64img, demoteHeadings, renderHTMLTags] = flags;
  const config = { convertType: kind, htmlHeadings, base64img, demoteHeadings, renderHTMLTags };
  const model = private_GetLogicDocument();
  giveSelectionBack(model);
  const converter = new CMarkdownConverter(config, model);
  // Whatever is not "html" ends up as Markdown; `ConvertDocument` narrows unknown kinds the same
  // way.
  return kind === 'html' ? converter.DoHtml() : converter.DoMarkdown();
}

// Watermarks

const usualWatermark = 'WATERMARK';
const watermarkOpacity = 127;
const silver = CreateKweColorCustom(192, 192, 192);

/**
 * Builds a complete text watermark from the two things a script may choose; font, colour and
 * opacity are fixed. The text look is a record of its own and has to be put into the properties at
 * the end.
 */
function watermark(shown: string, isDiagonal: boolean): CKweWatermarkProperties {
  const props = new CKweWatermarkProperties();
  const look = new kwe_CTextPr();
  look.put_FontFamily({ Name: 'Arial', Index: -1 } as never);
  look.put_FontSize(-1);
  look.put_Color(silver);
  props.put_Type(c_oKweWatermarkType.Text);
  props.put_Text(shown);
  props.put_IsDiagonal(isDiagonal);
  props.put_Opacity(watermarkOpacity);
  props.put_TextPr(look);
  return props;
}

// An assistant whose changes are tracked under its own name

interface User {
  /**
   * The tracking mode to go back to once the assistant is switched off.
   */
  readonly isTracked: boolean;
  /**
   * The `DocInfo` object that was in place before; it is only kept and handed back, so its shape
   * does not matter here.
   */
  readonly info: unknown;
}
/**
 * Null means that no assistant is on. Otherwise it holds the person's state, shared by all calls,
 * which is why it outlives a single script call.
 */
let before: User | null = null;
const assistantColor = { r: 8, g: 145, b: 178, a: 255 };

/**
 * Switching on swaps `DocInfo` for an object that answers with the assistant's name, and switching
 * off puts the person's back. Switching off with no assistant on changes nothing.
 */
function setAssistant(isOn: boolean, name: string): void {
  const model = private_GetLogicDocument();
  const api = editor as unknown as { DocInfo: unknown };
  // Taken before anything changes, so that the failure handler closes over the values from before
  // this call and not those of the moment it runs.
  const [user, info] = [before, api.DocInfo];
  // Registered ahead of the changes, so that an error in any later step still finds it. `before`
  // and `DocInfo` go back together; restoring one alone would leave an assistant's name without
  // the record needed to remove it.
  whenScriptFails(() => {
    before = user;
    api.DocInfo = info;
  });
  if (isOn) {
    // Only the first switch-on records the state. Going from assistant "A" straight to "B" keeps
    // the person's record, so switching off leads back to the person and not to "A".
    before ??= { isTracked: model.IsTrackRevisions(), info: api.DocInfo };
    model.SetGlobalTrackRevisions(true);
    // The colour is filed under the same id that `get_UserId` returns below: for the name "Bot"
    // both are "uid-Bot". The two must be built alike, or the colour belongs to nobody.
    setUserColorById(`uid-${name}`, assistantColor);
    api.DocInfo = { get_UserName: () => name, get_UserId: () => `uid-${name}` };
  } else if (before) {
    model.SetGlobalTrackRevisions(before.isTracked);
    api.DocInfo = before.info;
    // Cleared so that the next switch-on records the state of that time.
    before = null;
  }
}

/** What the document offers besides its text. */
export const documentServices = {
  ToHtml: document(outputFlags, (_own, ...flags) => convert('html', ...flags)),
  ToMarkdown: document(outputFlags, (_own, ...flags) => convert('markdown', ...flags)),
  GetBookmark: document([text()], (_own, name) => bookmarkNamed(name)),
  GetAllBookmarksNames: document([], ({ Document: { BookmarksManager: manager } }) =>
    Array.from({ length: manager.GetCount() }, (_, index) => manager.GetName(index)).filter(
      (name) => !manager.IsHiddenBookmark(name) && !manager.IsInternalUseBookmark(name),
    ),
  ),
  GetCustomProperties: document([], ({ Document }) => new ApiCustomProperties(Document.information.CustomProperties)),
  InsertWatermark: document([text(usualWatermark), flag(false)], ({ Document }, shown, isDiagonal) => {
    Document.setWatermark(watermark(shown, isDiagonal));
    return true;
  }),
  GetWatermarkSettings: document([], ({ Document }) => new ApiWatermarkSettings(Document.getWatermarkProps())),
  SetWatermark: document(
    [argument('ApiWatermarkSettings', (one) => (one instanceof ApiWatermarkSettings ? one : undefined))],
    ({ Document }, { Settings }) => {
      Document.setWatermark(Settings);
      return true;
    },
    { refused: false },
  ),
  SetAssistantTrackRevisions: document([argument('boolean', Boolean), text('')], (_own, isOn, name) => {
    // The switch is read with `Boolean`, so here any truthy value turns the assistant on.
    setAssistant(isOn, name);
    return true;
  }),
  ShowComment: document([anything()], ({ Document }, given) => {
    const comments = Object.values(Document.Comments.GetAllComments());
    // Takes one id or a list of them. Ids are compared as strings, so 7 and "7" find the same
    // comment; an unknown id yields an empty list, which `flatMap` drops.
    const ids = [given].flat().flatMap((asked) => {
      const found = comments.find((comment) => String(comment.GetData().m_nDurableId) === String(asked));
      return found?.Id ?? [];
    });
    Document.RecalculateAllAtOnce();
    Document.ShowComment(ids);
    // The answer is true even if none of the ids was found.
    return true;
  }),

  // Drawings

  GetAllDrawingObjects: document([], () => allDrawings().map(GetApiDrawing)),
  GetSelectedDrawings: document([], ({ Document }) => {
    // Has to come first, because the filter below reads which drawings are selected at that
    // moment.
    giveSelectionBack(Document);
    // A drawing counts if it is selected itself or if the object that holds it lies within a
    // selection.
    return allDrawings()
      .filter((drawing) => drawing.selected || holderOf(drawing)?.isInSelection())
      .map(GetApiDrawing);
  }),
  AddDrawingToPage: document(
    [wrapped([ApiDrawing]), whole(0), emus, emus],
    ({ Document }, { Drawing }, page, x, y) => {
      const holder = holderOf(Drawing);
      // A drawing that already stands in the document is refused, since one holder cannot stand in
      // two places.
      if (!holder || holder.IsUseInDocument()) return false;
      // The number of pages is only reliable after layout, and the next check depends on it.
      Document.RecalculateAllAtOnce();
      // Pages count from 0: with three pages, 0 to 2 are accepted.
      if (page >= Document.Pages.length) return false;
      giveSelectionBack(Document);
      Document.RemoveSelection();
      // Moves the cursor to the page, so that the current paragraph asked for next is one from
      // there; it becomes the anchor of the drawing.
      Document.GoToPage(page);
      const paragraph = Document.GetCurrentParagraph(true);
      if (!paragraph) return false;
      // Both offsets are measured from the page, so the drawing's place does not depend on where
      // in the page the anchoring paragraph stands.
      holder.Set_PositionH(c_oKweRelativeFromH.Page, false, x);
      holder.Set_PositionV(c_oKweRelativeFromV.Page, false, y);
      holder.Set_DrawingType(drawing_Anchor);
      paragraph.Add(holder);
      holder.bringToTop();
      return true;
    },
    { refused: false },
  ),
  ReplaceDrawing: document(
    [called('old', wrapped([ApiDrawing])), called('next', wrapped([ApiDrawing])), isTrue],
    (_own, { Drawing: old }, { Drawing: next }, isPlacementKept) => {
      const [holder, source] = [holderOf(old), holderOf(next)];
      const run = holder?.Get_Run();
      // The position within the run decides where the new drawing goes; -1 covers a missing
      // holder, a missing run and a holder that the run does not contain.
      const index = holder && run ? run.Content.indexOf(holder) : -1;
      if (!holder || !source || index < 0) return false;
      // A copy goes into the text, so the drawing given as `next` stays where it is and can be
      // used again.
      const copy = source.Copy();
      if (isPlacementKept) copy.SetDrawingPrFromDrawing(holder);
      // Removing first and inserting at the same index leaves the neighbours untouched: with index
      // 4, the following item moves to 4 and then back to 5 when the copy goes in.
      run!.RemoveFromContent(index, 1);
      run!.AddToContent(index, copy);
      return true;
    },
    { refused: false },
  ),
  GroupDrawings: document([list()], ({ Document }, given) => {
    // Items that are not drawings drop out here, and the comparison of lengths below notices it:
    // two drawings and a string give 2 out of 3, and the call is refused instead of grouping the
    // rest.
    const drawings = given.flatMap((one) => (one instanceof ApiDrawing ? one.Drawing : []));
    const isPlaced = drawings.every((one) => holderOf(one)?.IsUseInDocument());
    if (drawings.length < 2 || drawings.length < given.length || !isPlaced) return null;
    // Pages know a drawing once they are laid out with it.
    Document.RecalculateAllAtOnce();
    const group = selectDrawings(drawings)?.createGroup();
    if (!group) return null;
    // The person finds the group selected.
    forgetSelection(Document);
    return GetApiDrawing(group);
  }),
};

// What they are made of

export class ApiWatermarkSettings extends Wrapper {
  /**
   * Holds the properties object that the setters below write to; `SetWatermark` is what hands it
   * to a document.
   */
  constructor(readonly Settings: CKweWatermarkProperties) {
    super();
  }
}
const settings = methodFor<ApiWatermarkSettings>();
/**
 * Degrees, positive when clockwise.
 */
const angles = { horizontal: 0, clockwise45: 45, counterclockwise45: -45, clockwise90: 90, counterclockwise90: -90 };
addWrapperMethods('ApiWatermarkSettings', ApiWatermarkSettings, 'watermarkSettings', {
  SetText: settings(
    [text()],
    ({ Settings }, shown) => {
      // The type is set along with the text, so settings that were of another kind become those of
      // a text watermark.
      Settings.put_Type(c_oKweWatermarkType.Text);
      Settings.put_Text(shown);
      return true;
    },
    { refused: false },
  ),
  SetDirection: settings(
    [oneOf<number>(angles)],
    ({ Settings }, angle) => {
      Settings.put_Angle(angle);
      return true;
    },
    { refused: false },
  ),
});

export class ApiCustomProperties extends Wrapper {
  constructor(readonly CustomProperties: CCustomProperties) {
    super();
  }
}
/**
 * Chooses the stored type by the value itself; null means that it cannot be stored. 5 becomes
 * `vtI4`; 3000000000 becomes `vtR8`, since `| 0` turns it into -1294967296, and so does 0.5. NaN
 * and the infinities give null.
 */
function variantTypeOf(value: unknown): keyof typeof c_oVariantTypes | null {
  if (typeof value === 'string') return 'vtLpwstr';
  if (typeof value === 'boolean') return 'vtBool';
  // What is too large for a whole number of 32 bits keeps its value as a real one.
  if (typeof value === 'number') return (value | 0) === value ? 'vtI4' : Number.isFinite(value) ? 'vtR8' : null;
  // An invalid `Date` is still a `Date`, hence the look at its time.
  return value instanceof Date && !Number.isNaN(value.getTime()) ? 'vtFiletime' : null;
}

const properties = methodFor<ApiCustomProperties>();
addWrapperMethods('ApiCustomProperties', ApiCustomProperties, 'customProperties', {
  /** One that is there takes the value: fields and people would go on reading the first of two. */
  Add: properties(
    [text(), anything()],
    ({ CustomProperties }, name, value) => {
      // Decided before the lookup, so a value of an unsupported type leaves an existing property
      // unchanged.
      const kind = variantTypeOf(value);
      if (!kind) return false;
      // Names must match exactly, including upper and lower case.
      const known = CustomProperties.properties.findIndex((one) => one.name === name);
      const given = [name, c_oVariantTypes[kind], value as VariantValue] as const;
      if (known < 0) CustomProperties.AddProperty(...given);
      else CustomProperties.ModifyProperty(known, ...given);
      return true;
    },
    { refused: false },
  ),
});

// The whole of a document, and its text

const api = methodFor<Api>();
export const apiServices = {
  /** Gives the selected paragraphs other texts. Letters that stay keep their look. */
  ReplaceTextSmart: api(
    [list()],
    (_api, texts) => {
      const model = private_GetLogicDocument();
      giveSelectionBack(model);
      for (const [index, paragraph] of model.getSelectedParagraphs().entries()) {
        // Texts belong to paragraphs by position. Where the list is shorter, the remaining
        // paragraphs stay as they are, and surplus texts are ignored. "one\rtwo\r\n" becomes
        // "one\ntwo": the paragraph end has to be cut off first, or it would turn into one more
        // line break.
        const given = texts[index];
        // Scripts read line breaks as "\r", and the end of a paragraph behind its text.
        if (typeof given === 'string') correctText(paragraph, given.replace(/\r\n$/, '').replace(/\r\n?/g, '\n'));
      }
      return true;
    },
    { refused: false },
  ),
  /** Makes the text the letters to the recipients that the document knows, from one to another. */
  MailMerge: api(
    [whole(0, undefined, 0), whole(undefined, undefined, Number.POSITIVE_INFINITY)],
    (_api, start, end) => {
      const model = private_GetLogicDocument();
      // `end` is included, hence the + 1: from 0 to 1 means two recipients. The default of
      // infinity stays infinite and takes all up to the last. A document without recipients gives
      // an empty list, and the call answers false.
      const recipients = model.MailMergeMap?.slice(start, end + 1) ?? [];
      if (recipients.length) mergeLetters(model, recipients);
      return recipients.length > 0;
    },
  ),
  CreateDocumentVisitor: api([options()], (_api, hooks) => new ApiDocumentVisitor(hooks)),
  ConvertDocument: api([text('markdown'), ...outputFlags], (_api, kind, ...flags) =>
    convert(kind === 'html' ? 'html' : 'markdown', ...flags),
  ),
  ReplaceDocumentContent: api(
    [argument('ApiDocumentContent', (one) => (one instanceof ApiDocumentContent ? one : undefined))],
    (_api, { Document: source }) => {
      const model = private_GetLogicDocument();
      // All copies exist before the document is touched, so the source may even be part of the
      // content that is removed below.
      const copies = source.Content.map((block) => block.Copy(model, { CopyReviewPr: true }));
      // An empty source still yields one paragraph, so the document does not end up without a
      // block.
      if (!copies.length) copies.push(model.createParagraph());
      const old = model.Content.length;
      // New blocks go behind the old ones, which are removed afterwards, so the document is not
      // empty in between. With 3 old blocks and 2 copies, the copies land at 3 and 4 and move to 0
      // and 1.
      for (const [index, copy] of copies.entries()) model.AddToContent(old + index, copy, false);
      model.RemoveFromContent(0, old);
      return true;
    },
    { refused: false },
  ),
};
