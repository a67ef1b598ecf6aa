import { KweCommonExcel } from '../base/namespaces.ts';
import type { ZLib } from '../base/zip/ZipArchive.ts';
import type { OpenXmlPart } from './package/OpenXmlPackage.ts';
import { changeFileExtention, GetFileExtension, GetMimeType, type PartType, Types } from './package/partTypes.ts';

export const c_oEditorId = { Word: 0, Spreadsheet: 1, Presentation: 2 } as const;
export type EditorId = (typeof c_oEditorId)[keyof typeof c_oEditorId];

export const XMLWRITER_DOC_TYPE_DOCX = 1;
export const XMLWRITER_DOC_TYPE_XLSX = 2;
export const XMLWRITER_DOC_TYPE_PPTX = 3;

const docTypes: Record<number, number | undefined> = {
  [c_oEditorId.Word]: XMLWRITER_DOC_TYPE_DOCX,
  [c_oEditorId.Spreadsheet]: XMLWRITER_DOC_TYPE_XLSX,
  [c_oEditorId.Presentation]: XMLWRITER_DOC_TYPE_PPTX,
};

interface AddedPart {
  part: OpenXmlPart;
  rId: string;
}

/** State that spans the writing of a whole document. */
export class XmlWriterContext {
  editorId: number;
  zip: ZLib | null = null;
  /** The part being written. */
  part: OpenXmlPart | null = null;
  imageMap: Record<string, AddedPart> = Object.create(null);
  /** Image id to relationship id in the part being written; emptied for each part. */
  currentPartImageMap: Record<string, string> = Object.create(null);
  dataMap: Record<string, AddedPart> = Object.create(null);
  currentPartDataMap: Record<string, string> = Object.create(null);
  m_lObjectIdVML = 1025;
  oUriMap: Record<string, unknown> = {};
  objectId = 1;
  groupIndex = 0;
  flag = 0;
  docType: number | undefined;

  document: object | null = null;
  oNumIdMap: Record<string, number> = {};
  commentIdIndex = 1;
  paraIdIndex = 1;
  commentDataById: Record<string, object> = {};
  docSaveParams: object | null = null;
  fieldMastersPartMap: Record<string, object> = {};
  userMasterPartMap: Record<string, object> = {};

  wb: object | null = null;
  sheetIds: string[] = [];
  sharedStrings: object | null = null;
  isCopyPaste: boolean | null = null;
  /** The distinct styles to write; absent where the spreadsheet model is. */
  stylesForWrite =
    'StylesForWrite' in KweCommonExcel ? new (KweCommonExcel.StylesForWrite as new () => object)() : undefined;
  oSharedStrings = { index: 0, strings: {} as Record<string, number> };
  oleDrawings: object[] = [];
  signatureDrawings: object[] = [];

  presentation: object | null = null;
  sldMasterIdLst: object[] = [];
  sldLayoutIdLst: object[] = [];
  notesMasterIdLst: object[] = [];
  handoutMasterIdLst: object[] = [];
  sldIdLst: object[] = [];
  sldLayoutsCount = 0;
  tableStylesIdToGuid: Record<string, string> = {};

  constructor(editorId: number) {
    this.editorId = editorId;
    this.docType = docTypes[editorId];
  }

  /** The relationship from the part being written to an image, which is stored once per document; "" without a part. */
  getImageRId(imageId: string): string {
    const extension = GetFileExtension(imageId);
    const type = this.editorId === c_oEditorId.Word ? Types.imageWord : Types.image;
    return this.relationTo(imageId, this.imageMap, this.currentPartImageMap, {
      ...type,
      filename: `${type.filename}.${extension}`,
      contentType: GetMimeType(extension),
    });
  }

  /** The same for an embedded package, such as a chart's workbook. */
  getDataRId(dataLink: string): string {
    const type = this.editorId === c_oEditorId.Word ? Types.wordPackage : Types.package;
    return this.relationTo(dataLink, this.dataMap, this.currentPartDataMap, {
      ...type,
      filename: changeFileExtention(type.filename, GetFileExtension(dataLink)),
    });
  }

  private relationTo(
    id: string,
    parts: Record<string, AddedPart>,
    ofCurrentPart: Record<string, string>,
    type: PartType,
  ): string {
    const known = parts[id];
    if (this.part && !known) {
      const added = this.part.addPart(type);
      parts[id] = added;
      ofCurrentPart[id] = added.rId;
    } else if (this.part && known && !ofCurrentPart[id]) {
      ofCurrentPart[id] = this.part.addRelationship(type.relationType, known.part.uri);
    }
    return ofCurrentPart[id] ?? '';
  }
}
