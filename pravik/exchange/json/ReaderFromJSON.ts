import { addMethods, type MethodsIn } from '../../common/base/methods.ts';
import { KweJsonConverter } from '../../common/base/namespaces.ts';
import type { CTheme } from '../../common/format/theme/CTheme.ts';
import type { CGraphicObjectBase } from '../../common/shapes/objects/CGraphicObjectBase.ts';
import type { CShape } from '../../common/shapes/objects/CShape.ts';
import type { CFootEndnote } from '../../word/notes/CFootEndnote.ts';
import type { CStyle } from '../../word/styles/CStyle.ts';
import { chartReading } from './charts/chartSpace.ts';
import { drawingReading } from './drawings/readDrawings.ts';
import { themeReading } from './drawings/themes.ts';
import { diagramReading } from './smartart/diagrams.ts';
import { equationReading } from './text/equations.ts';
import { noteReading } from './text/notes.ts';
import { numberingReading } from './text/numbering.ts';
import { contentReading } from './text/readContent.ts';
import { tableReading } from './text/readTables.ts';
import { sectionReading } from './text/sections.ts';
import { styleReading } from './text/styles.ts';
import { openDocument, WriterToJSON } from './WriterToJSON.ts';

const groups = [
  contentReading,
  tableReading,
  sectionReading,
  styleReading,
  numberingReading,
  noteReading,
  drawingReading,
  chartReading,
  diagramReading,
  themeReading,
  equationReading,
] as const;

export interface ReaderFromJSON extends MethodsIn<typeof groups> {}

/** Makes pieces of a document of plain objects. One reader serves one text, whose ids it knows by its maps. */
export class ReaderFromJSON {
  readonly document = openDocument()!;
  readonly FootEndNoteMap = new Map<string, CFootEndnote>();
  readonly RestoredStylesMap = new Map<string, CStyle>();
  readonly themesMap = new Map<string, CTheme>();
  readonly drawingsMap = new Map<string, CGraphicObjectBase | null>();
  /** Drawings by the numbers that files have for them. */
  readonly map_shapes_by_id = new Map<number, CGraphicObjectBase>();
  readonly oConnectedObjects: CShape[] = [];
  /** The lists that were made of those of the text, by the ids that these have there. */
  readonly madeLists = new Map<string, string>();
  /** The text begins the document: styles that this has from the start are to look as they do there. */
  isStart = false;
  /** Gives the id of a style that tables of slides have, by the name that files know it by. */
  knownTableStyle: (name: string) => string | null = () => null;
  /** The lists of the text. */
  parsedNumbering: unknown = null;

  /** @param keepPicture gives the id of a picture that the text brings along, or names; null for one that can't be had */
  constructor(readonly keepPicture: (address: string) => string | null) {
    Object.assign(KweJsonConverter, { ActiveReader: this });
  }

  makeWriter(): WriterToJSON {
    return new WriterToJSON();
  }
}
addMethods(ReaderFromJSON, groups);
