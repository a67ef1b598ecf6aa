/*
 * Builds the object that scripts begin with: its entries create or look up things and hand them
 * back in wrappers. Each entry pairs a list of argument readers with the function that gets what
 * they read. The factories and services are spread into the same table, so a later key of the same
 * name replaces theirs. Tracking of changes is passed on to the editor itself.
 */
import { editor, g_oTableId } from '../../common/base/globals.ts';
import { argument, text, whole } from '../../common/builder/arguments.ts';
import { addWrapperMethods, methodFor, Wrapper } from '../../common/builder/wrapper.ts';
import { CGraphicObjectBase } from '../../common/shapes/objects/CGraphicObjectBase.ts';
import { CDocumentContent } from '../content/CDocumentContent.ts';
import { CBlockLevelSdt } from '../controls/CBlockLevelSdt.ts';
import { CInlineLevelSdt } from '../controls/CInlineLevelSdt.ts';
import { CDocument } from '../document/CDocument.ts';
import { Paragraph } from '../paragraph/Paragraph.ts';
import { CTable } from '../table/CTable.ts';
import { CTableRow } from '../table/CTableRow.ts';
import { CTableCell } from '../table/cell/CTableCell.ts';
import { mostCells } from '../table/tableStructure.ts';
import { ApiCursor } from './cursor.ts';
import { factories } from './factories.ts';
import {
  ApiBlockLvlSdt,
  ApiDocument,
  ApiDocumentContent,
  ApiDrawing,
  ApiInlineLvlSdt,
  ApiParagraph,
  ApiRun,
  ApiTable,
  ApiTableCell,
  ApiTableRow,
  private_GetLogicDocument,
  ToApiForm,
} from './frame.ts';
import { fromJson } from './json.ts';
import { apiServices } from './services.ts';
import { createTable } from './table.ts';

/** What scripts begin with. */
export class Api extends Wrapper {}
const api = methodFor<Api>();

/**
 * Lets true and false through and answers undefined to any other value, so 0 or 'true' never turns
 * into a flag.
 */
const flagOrNone = argument(
  'boolean | null',
  (value) => (typeof value === 'boolean' ? value : undefined),
  null as boolean | null,
);

/** Whose changes are tracked. */
const reviewed = (): Reviewed => editor as unknown as Reviewed;
/**
 * The cast to this type is unchecked: if the editor's methods are renamed, that shows only when a
 * script calls them.
 */
interface Reviewed {
  kwe_GetLocalTrackRevisions(): boolean | null;
  kwe_SetLocalTrackRevisions(isTracked: boolean | null): void;
}

// A table has a limit on its cells besides those on columns and rows: 63 by 32 767 is within both
// ranges, yet makes 2 064 321 cells.
addWrapperMethods('Api', Api, 'api', {
  GetDocument: api([], () => new ApiDocument(private_GetLogicDocument())),
  GetCursor: api([], () => new ApiCursor()),
  CreateParagraph: api([], () => new ApiParagraph(private_GetLogicDocument().createParagraph())),
  CreateRun: api([], () => new ApiRun(private_GetLogicDocument().createParagraph().createRun())),
  CreateTable: api([whole(1, 63), whole(1, 32_767)], (_api, columns, rows) =>
    columns * rows > mostCells ? null : createTable(columns, rows),
  ),
  FromJSON: api([text()], (_api, json) => fromJson(json)),
  ...factories,
  ...apiServices,
  kwe_GetLocalTrackRevisions: api([], () => reviewed().kwe_GetLocalTrackRevisions()),
  kwe_SetLocalTrackRevisions: api([flagOrNone], (_api, isTracked) => {
    // The editor is read anew at each call, since it can be replaced after this module has loaded.
    reviewed().kwe_SetLocalTrackRevisions(isTracked);
  }),
  GetByInternalId: api([text()], (_api, id): Wrapper | null => {
    const found = g_oTableId.Get_ById<object>(id);
    if (found instanceof CDocument) return new ApiDocument(found);
    if (found instanceof CDocumentContent) return new ApiDocumentContent(found);
    // The form's own wrapper comes first; a control that has none gets the general one.
    if (found instanceof CInlineLevelSdt) return ToApiForm(found) ?? new ApiInlineLvlSdt(found);
    if (found instanceof CBlockLevelSdt) return new ApiBlockLvlSdt(found);
    if (found instanceof Paragraph) return new ApiParagraph(found);
    if (found instanceof CTable) return new ApiTable(found);
    if (found instanceof CTableRow) return new ApiTableRow(found);
    if (found instanceof CTableCell) return new ApiTableCell(found);
    // An unknown id ends here as well, since null and undefined are instances of nothing.
    return found instanceof CGraphicObjectBase ? new ApiDrawing(found) : null;
  }),
});
