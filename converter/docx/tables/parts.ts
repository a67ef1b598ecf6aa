/*
 * Describes how notes, comments, the page background and building blocks pass between XML elements
 * and binary items. A table pairs names of elements or attributes with item codes and converters,
 * so one description serves both reading and writing. The exported tables are the entry points and
 * reach the smaller lists through group and content, down to the blocks that hold running text.
 * The category of a building block has a hand-written field, because its XML and binary shapes
 * differ.
 */
import {
  c_oSerCommentsType as C,
  c_oSerBackgroundType,
  footnote_ContinuationNotice,
  footnote_ContinuationSeparator,
  footnote_Separator,
  c_oSerGlossary as G,
  c_oSerNotes as N,
} from '#pravik/common/base/codes/binary/documentBinary.ts';
import { c_oKweDocPartBehavior, c_oKweDocPartGallery } from '#pravik/common/base/codes/binary/documentControls.ts';
import { items, properties } from '#pravik/common/base/memory/itemFraming.ts';
import { attribute, content, group, List, placeOf, value } from '../../binary/List.ts';
import { choice, hexLong, long, onOff, text } from '../../xml/scalars.ts';
import { color } from './colors.ts';
import { blocks } from './content.ts';
import { backgroundDrawing } from './drawings.ts';

// The parts that stand beside the text of a document.

const noteKinds = {
  separator: footnote_Separator,
  continuationSeparator: footnote_ContinuationSeparator,
  continuationNotice: footnote_ContinuationNotice,
};

const note = new List(
  items,
  [
    attribute('w:type', N.NoteType, choice(noteKinds)),
    attribute('w:id', N.NoteId, long),
    content(N.NoteContent, blocks),
  ],
  true,
);

export const footnotesTable = new List(items, [group('w:footnote', N.Note, note)], true);
export const endnotesTable = new List(items, [group('w:endnote', N.Note, note)], true);

/** A comment with all that several parts of a file say of it. Its answers are comments within it. */
const comment: List = new List(
  items,
  [
    attribute('w:id', C.Id, long),
    attribute('w:author', C.UserName, text),
    attribute('w:initials', C.Initials, text),
    attribute('w:date', C.Date, text),
    attribute('dateUtc', C.QVDate, text),
    attribute('userId', C.UserId, text),
    attribute('providerId', C.ProviderId, text),
    attribute('done', C.Solved, onOff),
    attribute('durableId', C.DurableId, hexLong),
    attribute('text', C.Text, text),
    group('replies', C.Replies, () => commentsTable),
    content(C.Content, blocks),
  ],
  true,
);
/**
 * The comment list reaches this table through a function, since the constant has no value yet
 * while that list is being built. Naming it there directly would throw as the module loads. The
 * loop between the two lets replies nest as deep as the data goes.
 */
export const commentsTable: List = new List(items, [group('w:comment', C.Comment, comment)], true);

/** The colour behind the pages. */
export const background = new List(properties, [
  color(c_oSerBackgroundType.Color, c_oSerBackgroundType.ColorTheme),
  backgroundDrawing,
]);

const blockTypes = new List(items, [value('w:type', G.Type, text)], true);

const behaviors = choice({
  content: c_oKweDocPartBehavior.Content,
  p: c_oKweDocPartBehavior.P,
  pg: c_oKweDocPartBehavior.Pg,
});

const buildingBlockProperties = new List(items, [
  value('w:name', G.Name, text),
  value('w:style', G.Style, text),
  placeOf('w:category'),
  {
    items: [G.CategoryName, G.CategoryGallery],
    // XML keeps the name and gallery in an element of their own, binary keeps them directly among
    // the other properties. So no enclosing item is opened here, and a block without w:category
    // writes neither.
    encode(out, _framing, from) {
      const category = from.child('w:category');
      if (category) categoryFields.encode(out, category);
    },
    // Runs once for each of the two items, so obtaining w:category by name is what brings them
    // together in one element.
    decode: (input, item, length, into) => categoryFields.decodeItem(input, item, length, into.obtain('w:category')),
  },
  group('w:types', G.Types, blockTypes),
  group('w:behaviors', G.Behaviors, new List(items, [value('w:behavior', G.Behavior, behaviors)], true)),
  value('w:description', G.Description, text),
  value('w:guid', G.Guid, text),
]);

/**
 * May stand below the list that uses it, because the field there touches it only inside its
 * functions, which run after the module has loaded.
 */
const categoryFields = new List(items, [
  value('w:name', G.CategoryName, text),
  value('w:gallery', G.CategoryGallery, choice(c_oKweDocPartGallery)),
]);

const buildingBlock = new List(items, [
  group('w:docPartPr', G.DocPartPr, buildingBlockProperties),
  group('w:docPartBody', G.DocPartBody, blocks),
]);

/** Texts that wait to be used, those of empty controls among them. */
export const buildingBlocks = new List(items, [group('w:docPart', G.DocPart, buildingBlock)], true);
