// The parts of office packages: how their files are named, and what they are called in content types and relationships.

export interface PartType {
  /** Where a new part goes; "[N]" stands for a number. */
  filename: string;
  /**
   * Goes into the package's list of content types as it stands. For images it is only the
   * beginning, "image", and is no valid type until the kind follows.
   */
  contentType: string;
  /**
   * Parts are looked up by this text, but it does not tell formats apart: the main parts of all
   * three kinds of document share "officeDocument", and worksheet, document and slide comments
   * share "comments". Where the difference matters, the content type has to decide.
   */
  relationType: string;
  /** What new file names are counted by; without it the relationship type. */
  enumerateType?: string;
}

/**
 * These addresses are identifiers that are compared letter by letter and never loaded. Changing
 * "http" to "https" or losing the final slash would give relationships that other programs do not
 * recognise.
 */
const office = 'http://schemas.openxmlformats.org/officeDocument/2006/relationships/';
/**
 * Core properties belong to the packaging standard and not to the office formats, so their
 * relationship starts with "package" where the others have "officeDocument".
 */
const packageRelations = 'http://schemas.openxmlformats.org/package/2006/relationships/';
/**
 * The year and the word "relationships" differ between extensions, so callers supply them:
 * "2011/relationships/people" is appended here. A few entries below, such as chartEx and
 * chartStyle, spell out the whole address and do not follow a change of this constant.
 */
const microsoft = 'http://schemas.microsoft.com/office/';
/**
 * Ends with a dot, so the name of the format follows directly, as in "spreadsheetml." and then
 * "worksheet".
 */
const openXmlType = 'application/vnd.openxmlformats-officedocument.';
/**
 * Marks a content type whose data is XML. It is left off for whole packages, such as the embedded
 * xlsx files, which are zip archives.
 */
const xml = '+xml';

/**
 * The type serves twice, in the content type and as the last word of the relationship, unless a
 * third argument names the relationship. So 'styles' needs no third argument, while the main
 * document has the content type "document.main" and the relationship "officeDocument".
 */
const word = (file: string, type: string, relation = type): PartType => ({
  filename: `/word/${file}.xml`,
  contentType: `${openXmlType}wordprocessingml.${type}${xml}`,
  relationType: office + relation,
});
/**
 * For 'worksheets/sheet[N]' and 'worksheet' this gives the file /xl/worksheets/sheet[N].xml, a
 * content type ending in "spreadsheetml.worksheet+xml" and a relationship ending in "/worksheet".
 * The first argument has no leading slash and no extension, since both are added here.
 */
const sheet = (file: string, type: string, relation = type): PartType => ({
  filename: `/xl/${file}.xml`,
  contentType: `${openXmlType}spreadsheetml.${type}${xml}`,
  relationType: office + relation,
});
/** What newer programs added to workbooks. */
const sheetExtension = (file: string, kind: string, relation: string): PartType => ({
  filename: `/xl/${file}.xml`,
  contentType: `application/vnd.ms-excel.${kind}${xml}`,
  relationType: `${microsoft}${relation}`,
});
/**
 * File name and type need not agree in number: slide comments go to comments/comment[N].xml, while
 * their content type and relationship both say "comments".
 */
const slide = (file: string, type: string, relation = type): PartType => ({
  filename: `/ppt/${file}.xml`,
  contentType: `${openXmlType}presentationml.${type}${xml}`,
  relationType: office + relation,
});
/**
 * The folder is an argument because charts have the same types in every format and differ only in
 * where they are stored: xl/charts, word/charts or ppt/charts. It is given without slashes at
 * either end. User shapes of a chart need the fourth argument, as their content type says
 * "chartshapes" and their relationship "chartUserShapes".
 */
const drawing = (folder: string, file: string, type: string, relation = type): PartType => ({
  filename: `/${folder}/${file}.xml`,
  contentType: `${openXmlType}drawingml.${type}${xml}`,
  relationType: office + relation,
});
/**
 * The part is given with a capital because it is joined to "diagram" in the types: 'Layout' gives
 * the file layout[N].xml, the content type "diagramLayout+xml" and the relationship
 * "diagramLayout". Style is the exception among relationships: its relationship is
 * "diagramQuickStyle", though its content type stays "diagramStyle".
 */
const diagram = (folder: string, part: string): PartType => ({
  filename: `/${folder}/diagrams/${part.toLowerCase().replace('style', 'Style')}[N].xml`,
  contentType: `${openXmlType}drawingml.diagram${part}${xml}`,
  relationType: `${office}diagram${part === 'Style' ? 'QuickStyle' : part}`,
});
/**
 * Has no "+xml" at its end, although the other drawing types do. The vmlDrawing entry and the
 * table of extensions both take it from here, so a part gets the same type either way.
 */
const vmlType = 'application/vnd.openxmlformats-officedocument.vmlDrawing';

/**
 * Names without "[N]" are for parts that a package holds once, like styles or settings; the others
 * are numbered. Where an entry spreads the result of a helper, the replaced field must stand
 * behind the spread, or the helper's value would win: a theme would then be typed as part of
 * spreadsheetml. Entries with an empty file name, like hyperlink, serve only for their
 * relationship type. The satisfies clause checks the shape of each entry and still keeps the keys
 * known, so a misspelt Types.name does not compile.
 */
export const Types = {
  coreFileProperties: {
    filename: '/docProps/core.xml',
    contentType: 'application/vnd.openxmlformats-package.core-properties+xml',
    relationType: `${packageRelations}metadata/core-properties`,
  },
  extendedFileProperties: {
    filename: '/docProps/app.xml',
    contentType: `${openXmlType}extended-properties${xml}`,
    relationType: `${office}extended-properties`,
  },
  customFileProperties: {
    filename: '/docProps/custom.xml',
    contentType: `${openXmlType}custom-properties${xml}`,
    relationType: `${office}custom-properties`,
  },
  customXml: { filename: '/customXml/item[N].xml', contentType: 'application/xml', relationType: `${office}customXml` },
  customXmlProps: {
    filename: '/customXml/itemProps[N].xml',
    contentType: `${openXmlType}customXmlProperties${xml}`,
    relationType: `${office}customXmlProps`,
  },

  mainDocument: word('document', 'document.main', 'officeDocument'),
  styles: word('styles', 'styles'),
  numbering: word('numbering', 'numbering'),
  settings: word('settings', 'settings'),
  webSettings: word('webSettings', 'webSettings'),
  fontTable: word('fontTable', 'fontTable'),
  header: word('header[N]', 'header'),
  footer: word('footer[N]', 'footer'),
  footnotes: word('footnotes', 'footnotes'),
  endnotes: word('endnotes', 'endnotes'),
  comments: word('comments', 'comments'),
  glossaryDocument: word('glossary/document', 'document.glossary', 'glossaryDocument'),
  commentsExtended: {
    filename: '/word/commentsExtended.xml',
    contentType: `${openXmlType}wordprocessingml.commentsExtended${xml}`,
    relationType: `${microsoft}2011/relationships/commentsExtended`,
  },
  commentsExtensible: {
    filename: '/word/commentsExtensible.xml',
    contentType: `${openXmlType}wordprocessingml.commentsExtensible${xml}`,
    relationType: `${microsoft}2018/08/relationships/commentsExtensible`,
  },
  commentsIds: {
    filename: '/word/commentsIds.xml',
    contentType: `${openXmlType}wordprocessingml.commentsIds${xml}`,
    relationType: `${microsoft}2016/09/relationships/commentsIds`,
  },
  people: {
    filename: '/word/people.xml',
    contentType: `${openXmlType}wordprocessingml.people${xml}`,
    relationType: `${microsoft}2011/relationships/people`,
  },

  workbook: sheet('workbook', 'sheet.main', 'officeDocument'),
  worksheet: sheet('worksheets/sheet[N]', 'worksheet'),
  chartsheet: sheet('chartsheets/sheet[N]', 'chartsheet'),
  dialogsheet: sheet('dialogsheets/sheet[N]', 'dialogsheet'),
  macrosheet: sheetExtension('macrosheets/sheet[N]', 'macrosheet', '2006/relationships/xlMacrosheet'),
  internationalMacrosheet: sheetExtension(
    'macrosheets/intlsheet[N]',
    'intlmacrosheet',
    '2006/relationships/xlIntlMacrosheet',
  ),
  workbookStyles: sheet('styles', 'styles'),
  sharedStringTable: sheet('sharedStrings', 'sharedStrings'),
  calculationChain: sheet('calcChain', 'calcChain'),
  tableDefinition: sheet('tables/table[N]', 'table'),
  externalWorkbook: sheet('externalLinks/externalLink[N]', 'externalLink'),
  pivotTable: sheet('pivotTables/pivotTable[N]', 'pivotTable'),
  pivotTableCacheDefinition: sheet('pivotCache/pivotCacheDefinition[N]', 'pivotCacheDefinition'),
  pivotTableCacheRecords: sheet('pivotCache/pivotCacheRecords[N]', 'pivotCacheRecords'),
  worksheetComments: sheet('comments[N]', 'comments'),
  sheetMetadata: sheet('metadata', 'sheetMetadata'),
  queryTable: sheet('queryTables/queryTable[N]', 'queryTable'),
  tableSingleCells: sheet('tables/tableSingleCells[N]', 'tableSingleCells'),
  slicer: sheetExtension('slicers/slicer[N]', 'slicer', '2007/relationships/slicer'),
  slicerCache: sheetExtension('slicerCaches/slicerCache[N]', 'slicerCache', '2007/relationships/slicerCache'),
  timeline: sheetExtension('timelines/timeline[N]', 'timeline', '2011/relationships/timeline'),
  timelineCache: sheetExtension('timelineCaches/timelineCache[N]', 'timelineCache', '2011/relationships/timelineCache'),
  controlProperties: {
    ...sheetExtension('ctrlProps/ctrlProp[N]', 'controlproperties', ''),
    relationType: `${office}ctrlProp`,
  },
  threadedComments: sheetExtension(
    'threadedComments/threadedComment[N]',
    'threadedcomments',
    '2017/10/relationships/threadedComment',
  ),
  persons: sheetExtension('persons/person', 'person', '2017/10/relationships/person'),
  /** Macros of the editor: other programs pass them over. */
  editorMacros: {
    filename: '/xl/editorMacros.json',
    contentType: 'application/json',
    relationType: 'urn:pravik:relationships/editorMacros',
  },
  namedSheetViews: sheetExtension(
    'namedSheetViews/namedSheetView[N]',
    'namedsheetviews',
    '2019/04/relationships/namedSheetView',
  ),
  richValues: sheetExtension('richData/rdrichvalue', 'rdrichvalue', '2017/06/relationships/rdRichValue'),
  richValueStructures: sheetExtension(
    'richData/rdrichvaluestructure',
    'rdrichvaluestructure',
    '2017/06/relationships/rdRichValueStructure',
  ),
  richValueTypes: sheetExtension(
    'richData/rdRichValueTypes',
    'rdrichvaluetypes',
    '2017/06/relationships/rdRichValueTypes',
  ),

  presentation: slide('presentation', 'presentation.main', 'officeDocument'),
  slide: slide('slides/slide[N]', 'slide'),
  slideLayout: slide('slideLayouts/slideLayout[N]', 'slideLayout'),
  slideMaster: slide('slideMasters/slideMaster[N]', 'slideMaster'),
  notesSlide: slide('notesSlides/notesSlide[N]', 'notesSlide'),
  notesMaster: slide('notesMasters/notesMaster[N]', 'notesMaster'),
  handoutMaster: slide('handoutMasters/handoutMaster[N]', 'handoutMaster'),
  presentationProperties: slide('presProps', 'presProps'),
  viewProperties: slide('viewProps', 'viewProps'),
  tableStyles: slide('tableStyles', 'tableStyles'),
  slideComments: slide('comments/comment[N]', 'comments'),
  commentAuthors: slide('commentAuthors', 'commentAuthors'),

  theme: { ...word('theme/theme[N]', 'theme'), contentType: `${openXmlType}theme${xml}` },
  themeSpreadsheet: { ...sheet('theme/theme[N]', 'theme'), contentType: `${openXmlType}theme${xml}` },
  themePresentation: { ...slide('theme/theme[N]', 'theme'), contentType: `${openXmlType}theme${xml}` },
  themeOverride: {
    ...sheet('theme/themeOverride[N]', 'themeOverride'),
    contentType: `${openXmlType}themeOverride${xml}`,
  },
  drawings: { ...sheet('drawings/drawing[N]', 'drawing'), contentType: `${openXmlType}drawing${xml}` },
  vmlDrawing: { filename: '/xl/drawings/vmlDrawing[N].vml', contentType: vmlType, relationType: `${office}vmlDrawing` },
  chart: drawing('xl/charts', 'chart[N]', 'chart'),
  chartWord: drawing('word/charts', 'chart[N]', 'chart'),
  chartPresentation: drawing('ppt/charts', 'chart[N]', 'chart'),
  chartDrawing: drawing('drawings', 'drawing[N]', 'chartshapes', 'chartUserShapes'),
  chartEx: {
    filename: '/xl/charts/chartEx[N].xml',
    contentType: 'application/vnd.ms-office.chartex+xml',
    relationType: 'http://schemas.microsoft.com/office/2014/relationships/chartEx',
  },
  chartStyle: {
    filename: '/xl/charts/style[N].xml',
    contentType: 'application/vnd.ms-office.chartstyle+xml',
    relationType: 'http://schemas.microsoft.com/office/2011/relationships/chartStyle',
  },
  chartColors: {
    filename: '/xl/charts/colors[N].xml',
    contentType: 'application/vnd.ms-office.chartcolorstyle+xml',
    relationType: 'http://schemas.microsoft.com/office/2011/relationships/chartColorStyle',
  },
  diagramData: diagram('word', 'Data'),
  diagramLayout: diagram('word', 'Layout'),
  diagramColors: diagram('word', 'Colors'),
  diagramStyle: diagram('word', 'Style'),
  diagramDrawing: {
    filename: '/word/diagrams/drawing[N].xml',
    contentType: 'application/vnd.ms-office.drawingml.diagramDrawing+xml',
    relationType: 'http://schemas.microsoft.com/office/2007/relationships/diagramDrawing',
  },

  // An image's file extension and type are added when its kind is known.
  image: { filename: '/xl/media/image[N]', contentType: 'image', relationType: `${office}image` },
  imageWord: { filename: '/word/media/image[N]', contentType: 'image', relationType: `${office}image` },
  imagePresentation: { filename: '/ppt/media/image[N]', contentType: 'image', relationType: `${office}image` },
  package: {
    filename: '/xl/embeddings/Microsoft_Excel_Sheet[N].xlsx',
    contentType: `${openXmlType}spreadsheetml.sheet`,
    relationType: `${office}package`,
  },
  wordPackage: {
    filename: '/word/embeddings/Microsoft_Excel_Sheet[N].xlsx',
    contentType: `${openXmlType}spreadsheetml.sheet`,
    relationType: `${office}package`,
  },
  oleObject: {
    filename: '/xl/embeddings/oleObject[N].bin',
    contentType: 'application/vnd.openxmlformats-officedocument.oleObject',
    relationType: `${office}oleObject`,
  },
  /** A control of another program, and what that says of it. */
  control: {
    filename: '/xl/activeX/activeX[N].xml',
    contentType: 'application/vnd.ms-office.activeX+xml',
    relationType: `${office}control`,
  },
  controlData: {
    filename: '/xl/activeX/activeX[N].bin',
    contentType: 'application/vnd.ms-office.activeX',
    relationType: `${microsoft}2006/relationships/activeXControlBinary`,
  },
  hyperlink: { filename: '', contentType: '', relationType: `${office}hyperlink` },
  video: { filename: '', contentType: '', relationType: `${office}video` },
  audio: { filename: '', contentType: '', relationType: `${office}audio` },
  /** What newer programs call both, beside the older relationship. */
  media: { filename: '', contentType: '', relationType: `${microsoft}2007/relationships/media` },
} as const satisfies Record<string, PartType>;

/**
 * Ends with a dot like the office prefix, so "text" or "spreadsheet" follows directly.
 */
const openDocumentType = 'application/vnd.oasis.opendocument.';

/**
 * Keys are in lower case and have no dot, because GetMimeType lowers the extension before it looks
 * here; a key with a capital would never be found. Several extensions may share a type, as jpg,
 * jpeg and jpe do, so the table cannot simply be turned round to get an extension from a type.
 */
const mimeTypes: Record<string, string | undefined> = {
  bmp: 'image/bmp',
  gif: 'image/gif',
  png: 'image/png',
  tif: 'image/tiff',
  tiff: 'image/tiff',
  jpg: 'image/jpeg',
  jpeg: 'image/jpeg',
  jpe: 'image/jpeg',
  svg: 'image/svg+xml',
  emf: 'image/x-emf',
  wmf: 'image/x-wmf',
  ico: 'image/x-icon',
  webp: 'image/webp',
  bin: 'application/octet-stream',
  xml: 'application/xml',
  rels: 'application/vnd.openxmlformats-package.relationships+xml',
  vml: vmlType,
  docx: `${openXmlType}wordprocessingml.document`,
  xlsx: `${openXmlType}spreadsheetml.sheet`,
  pptx: `${openXmlType}presentationml.presentation`,
  odt: `${openDocumentType}text`,
  ods: `${openDocumentType}spreadsheet`,
  odp: `${openDocumentType}presentation`,
  odg: `${openDocumentType}graphics`,
  odc: `${openDocumentType}chart`,
  odf: `${openDocumentType}formula`,
  mp3: 'audio/mpeg',
  wav: 'audio/wav',
  m4a: 'audio/mp4',
  ogg: 'audio/ogg',
  mp4: 'video/mp4',
  mov: 'video/quicktime',
  webm: 'video/webm',
  ogv: 'video/ogg',
  avi: 'video/avi',
  wmv: 'video/x-ms-wmv',
};

/** The content type of a file by its extension. */
export const GetMimeType = (extension: string): string =>
  mimeTypes[extension.toLowerCase()] ?? 'application/octet-stream';

/** The extension of a file name without its dot; empty when there is none. */
export function GetFileExtension(name: string): string {
  // Folders are cut off first, so that a dot in a folder's name does not count: "/a.b/file" has no
  // extension. Without any slash the search gives -1, and the slice starts at 0 and keeps the
  // whole name.
  const file = name.slice(name.lastIndexOf('/') + 1);
  // Only the last dot counts: "a.tar.gz" has the extension "gz".
  const dot = file.lastIndexOf('.');
  // A dot in first place is enough: ".rels" gives "rels", which the table of types knows. A name
  // that ends with a dot gives an empty extension too.
  return dot < 0 ? '' : file.slice(dot + 1);
}

/**
 * Replaces, adds or removes an extension. An image's file name in Types has none, so with 'png' it
 * turns from /xl/media/image[N] into /xl/media/image[N].png; an empty extension turns "a.xml" into
 * "a".
 */
export function changeFileExtention(name: string, extension: string): string {
  const own = GetFileExtension(name);
  // The extra 1 takes the dot away as well: for "sheet1.xml" the last 4 characters go and "sheet1"
  // is left. A name without an extension must skip this, or it would lose its last letter.
  const base = own ? name.slice(0, -own.length - 1) : name;
  // The dot is written only with an extension, so removing one leaves no dot at the end.
  return extension ? `${base}.${extension}` : base;
}

/** The name of the part that holds a part's relationships. */
export function getRelsPartUriOfPart(uri: string): string {
  // The place just after the last slash, 4 for "/xl/workbook.xml". A name without a slash gives 0,
  // and its folder is then empty.
  const behindFolder = uri.lastIndexOf('/') + 1;
  // "/xl/workbook.xml" becomes "/xl/_rels/workbook.xml.rels". The package itself, "/", has no file
  // name and becomes "/_rels/.rels", so the root needs no case of its own.
  return `${uri.slice(0, behindFolder)}_rels/${uri.slice(behindFolder)}.rels`;
}

/** The name of a part as an address, in which only some letters may stand as they are. */
export const encodePartName = (name: string): string =>
  name.replace(/%(?![\da-f]{2})|[^\w!$&'()*+,;=:@~./%[\]-]/giu, (letter) => encodeURIComponent(letter));

/** The same for all ways to write a part's name: with or without codes for its letters, and in any case. */
export const plainPartName = (name: string): string =>
  name
    .replace(/(%[\da-f]{2})+/gi, (codes) => {
      // Codes that do not form valid UTF-8, such as "%FF", make decodeURIComponent throw. A file
      // may contain such a name, and comparing it must not fail.
      try {
        // A whole run is decoded at once because letters beyond ASCII take several codes: "%C3%A9"
        // is one "é", and either half alone would throw. Lowering the case comes after this, so
        // "%41" becomes "A" and then "a".
        return decodeURIComponent(codes);
      } catch {
        // The run stays as a whole, even where some of its codes are valid: "%41%FF" is only
        // lowered to "%41%ff". Two spellings of such a name still match if they differ just in
        // case.
        return codes;
      }
    })
    .toLowerCase();
