/*
 * Writes pieces of the open document as plain objects, through one class whose methods come from
 * many groups. The groups run with the writer as `this`, so they can share what it has gathered so
 * far: styles, lists, themes and notes. The property methods below pass the writer on to tables of
 * keys, which do the actual writing. The kind of the running editor is looked at once, when a
 * writer is made, and decides which document it holds.
 */
import { editor } from '../../common/base/globals.ts';
import { addMethods, type MethodsIn, methodsOf } from '../../common/base/methods.ts';
import type { CParaPr } from '../../common/formatting/paragraph/CParaPr.ts';
import type { CTextPr } from '../../common/formatting/text/CTextPr.ts';
import type { CDocument } from '../../word/document/CDocument.ts';
import type { CFootEndnote } from '../../word/notes/CFootEndnote.ts';
import type { CStyle } from '../../word/styles/CStyle.ts';
import type { CStyles } from '../../word/styles/CStyles.ts';
import type { JsonObject } from './base/node.ts';
import { chartWriting } from './charts/chartSpace.ts';
import { themeWriting } from './drawings/themes.ts';
import { drawingWriting } from './drawings/writeDrawings.ts';
import { diagramWriting } from './smartart/diagrams.ts';
import { contentMaps } from './text/contentMaps.ts';
import { equationWriting } from './text/equations.ts';
import { noteWriting } from './text/notes.ts';
import { numberingWriting } from './text/numbering.ts';
import { drawingParagraphProperties, paragraphProperties } from './text/paragraphProperties.ts';
import { sectionWriting } from './text/sections.ts';
import { styleWriting } from './text/styles.ts';
import { drawingTextProperties, textProperties } from './text/textProperties.ts';
import { contentWriting } from './text/writeContent.ts';
import { tableWriting } from './text/writeTables.ts';

/** The text document of the running editor. */
export const openDocument = (): CDocument | null =>
  (editor as unknown as { readonly logicDocument?: CDocument } | null)?.logicDocument ?? null;

/** A presentation has styles for its tables. Files know these by names of their own. */
interface TableStyles {
  readonly globalTableStyles: CStyles;
  readonly tableStyleGuids: Readonly<Record<string, string>>;
}

interface WrittenLists {
  readonly abstractNum: Record<string, JsonObject>;
  readonly num: Record<string, JsonObject>;
  readonly type: 'numbering';
}

const properties = methodsOf<WriterToJSON>()({
  SerTextPr(textPr: CTextPr): JsonObject {
    return textProperties.write(textPr, this) as JsonObject;
  },
  SerTextPrDrawing(textPr: CTextPr): JsonObject {
    return drawingTextProperties.write(textPr, this) as JsonObject;
  },
  /** Nothing for the preset of a list level that has no more than indents and tabs. */
  SerParaPr(paraPr: CParaPr, options: { isSingleLvlPresetJSON?: boolean } = {}): JsonObject | undefined {
    // Undefined leaves the key out of the node around it. Without the option, empty properties go
    // on to the table like any others.
    if (options.isSingleLvlPresetJSON && paraPr.Is_Empty(options)) return undefined;
    return paragraphProperties.write(paraPr, this) as JsonObject;
  },
  SerParaPrDrawing(paraPr: CParaPr): JsonObject {
    return drawingParagraphProperties.write(paraPr, this) as JsonObject;
  },
});

/**
 * The list serves twice: its type gives the interface below its methods, its value is what the
 * class gets at run time. `as const` keeps the type of each group apart.
 */
const groups = [
  properties,
  contentMaps,
  contentWriting,
  tableWriting,
  sectionWriting,
  styleWriting,
  numberingWriting,
  noteWriting,
  drawingWriting,
  chartWriting,
  diagramWriting,
  themeWriting,
  equationWriting,
] as const;

/**
 * Merges with the class of the same name, so that calls of the groups' methods pass the type
 * check. It adds nothing at run time.
 */
export interface WriterToJSON extends MethodsIn<typeof groups> {}

/** Turns pieces of a document into plain objects. One writer serves one piece. */
export class WriterToJSON {
  /**
   * Also true without any editor; `document` is null then, as openDocument finds none.
   */
  readonly isWord = !editor?.isPresentationEditor && !editor?.isSpreadsheetEditor;
  /**
   * Must stay below `isWord`, which it reads: fields get their values in the order in which they
   * stand.
   */
  readonly document = this.isWord ? openDocument() : null;
  /**
   * The same logicDocument, seen as the holder of table styles; null outside presentations.
   */
  readonly presentation = editor?.isPresentationEditor ? (openDocument() as unknown as TableStyles | null) : null;
  /** The lists that the written paragraphs are in. */
  jsonWordNumberings: WrittenLists | null = null;
  /** The styles that they refer to. */
  stylesForWrite: { count: number; readonly styles: Map<string, CStyle> } | null = null;
  readonly themesMap: Record<string, JsonObject> = {};
  readonly writtenNotes = new Set<CFootEndnote>();

  /** True for a style that nobody has named yet. */
  collectStyle(style: CStyle): boolean {
    // Made with the first style, so null means that none was collected.
    const collected = (this.stylesForWrite ??= { count: 0, styles: new Map() });
    if (collected.styles.has(style.GetId())) return false;
    collected.styles.set(style.GetId(), style);
    // Equals the size of the map, as known ids return earlier: the ids a, b, a give true, true,
    // false and a count of 2.
    collected.count++;
    return true;
  }
}
// The methods that the interface promises exist only after this call.
addMethods(WriterToJSON, groups);
