import {
  EVisibleType,
  OlderSheetKind,
  c_oSerWorksheetPropTypes as Properties,
  c_oSerWorksheetsTypes as T,
} from '#pravik/common/base/codes/binary/spreadsheetSheet.ts';
import { columnName } from '#pravik/common/base/columnNames.ts';
import { CMemory } from '#pravik/common/base/memory/CMemory.ts';
import { items, properties } from '#pravik/common/base/memory/itemFraming.ts';
import { type PartType, Types } from '#pravik/common/xml/package/partTypes.ts';
import { readKept } from '../binary/rest.ts';
import type { PartLinks, TargetPackage } from '../package/TargetPackage.ts';
import { declareNamespaces, rootAttributes, spreadsheetNamespace, usedPrefixes } from '../xml/namespaces.ts';
import { writeElement, XmlElement, xml, xmlDeclaration } from '../xml/XmlElement.ts';
import { type CellLimits, CellWriter } from './cells/CellWriter.ts';
import { chartSheet } from './chartSheet.ts';
import { type CommentIds, spreadComments } from './comments.ts';
import { dropEmptyLists } from './completeLists.ts';
import { spreadRules } from './conditionalFormats.ts';
import { sinkExtensions } from './extensions.ts';
import { spreadParts } from './furtherParts.ts';
import { addLegacyDrawing, shapeNumbers } from './legacyDrawing.ts';
import { type ControlParts, isFormControl, settingsIn, shapeOf, spreadControls, spreadObjects } from './objects.ts';
import { olderSheet } from './olderSheet.ts';
import type { SpreadsheetDecoder } from './state.ts';
import { worksheet } from './tables/worksheet.ts';
import { addViews } from './windows.ts';

const states: Readonly<Record<number, string | undefined>> = {
  [EVisibleType.visibleHidden]: 'hidden',
  [EVisibleType.visibleVeryHidden]: 'veryHidden',
};

export interface SheetInput extends SpreadsheetDecoder {
  standIns: readonly XmlElement[];
  olderShapes: XmlElement[];
}

export interface SheetSettings extends CellLimits {
  /** In how many windows the workbook is shown. */
  readonly windows: number;
  commentIds: CommentIds;
  /** Nobody is to be named in the file. */
  isNameless: boolean;
  isSlicerOfTable(cache: string): boolean;
}

export interface WrittenSheet {
  name: string;
  id: number;
  state: string | undefined;
  part: string;
  type: PartType;
  /** The cells that it is filtered by. */
  filter: string | undefined;
}

/** Writes the part of a sheet, and all parts that belong to it, from its record at the stream's place. */
export function readSheet(
  input: SheetInput,
  length: number,
  number: number,
  file: TargetPackage,
  settings: SheetSettings,
): WrittenSheet {
  const { stream } = input;
  const type = typeOf(input, length, file.hasMacros);
  const part = file.reserve(type.filename);
  const links = file.linksOf(part);
  const sheet: WrittenSheet = { name: `Sheet${number}`, id: 0, state: undefined, part, type, filter: undefined };
  const root = new XmlElement('worksheet');
  let cells = -1;
  input.part = links;
  const controls = readControls(input, length, links);
  const take = (item: number, size: number): void => {
    if (item === T.WorksheetProp) {
      properties.read(stream, size, (property, propertySize) => {
        if (property === Properties.Name) sheet.name = stream.GetString2LE(propertySize);
        else if (property === Properties.SheetId) sheet.id = stream.GetULong();
        else if (property === Properties.State) sheet.state = states[stream.GetUChar()];
      });
    } else if (item === T.SheetData) {
      items.read(stream, size, (data) => {
        if (data === T.XlsbPos) cells = stream.GetULong();
      });
    } else if (item !== T.Controls && item !== T.OleObjects) worksheet.decodeItem(input, item, size, root);
  };
  let rest: XmlElement | undefined;
  items.read(stream, length, take, (_item, size) => {
    rest = readKept(input, size, root);
  });
  if (rest) worksheet.giveBack(input, root, rest);
  addControls(root, controls, links, input.takeStandIns());

  const rows = new CMemory(true);
  // Rows as text are some three times as long as their records.
  rows.Init(length * 3 + 1024);
  if (cells >= 0) {
    stream.Seek2(cells);
    const hasColumnFormats = root.child('cols')?.children.some((column) => Number(column.get('style') ?? 0) > 0);
    const writer = new CellWriter(stream, rows, { ...settings, hasColumnFormats: hasColumnFormats ?? false });
    writer.write();
    const last = `${columnName(Math.max(writer.lastColumn, 0))}${Math.max(writer.lastRow, 0) + 1}`;
    root.add(new XmlElement('dimension', { ref: last === 'A1' ? last : `A1:${last}` }));
  }
  completeSheet(root, number, links, settings, controls);
  sheet.filter = root.child('autoFilter')?.get('ref');
  if (type === Types.chartsheet) file.addXml(part, type.contentType, chartSheet(root));
  else writePart(file, part, olderSheet(root, type), rows, type);
  return sheet;
}

const olderTypes: Readonly<Record<number, PartType>> = {
  [OlderSheetKind.dialog]: Types.dialogsheet,
  [OlderSheetKind.macro]: Types.macrosheet,
  [OlderSheetKind.internationalMacro]: Types.internationalMacrosheet,
};
/** What part the sheet is. Files that may have no macros have none in sheets, either. */
function typeOf({ stream }: SheetInput, length: number, hasMacros: boolean): PartType {
  const start = stream.cur;
  let type: PartType = Types.worksheet;
  items.read(stream, length, (item, size) => {
    if (item !== T.WorksheetProp) return;
    properties.read(stream, size, (property) => {
      if (property === Properties.IsChart && stream.GetUChar() !== 0) type = Types.chartsheet;
      else if (property === Properties.OlderKind) type = olderTypes[stream.GetUChar()] ?? type;
    });
  });
  stream.Seek2(start);
  return type === Types.dialogsheet || type === Types.chartsheet || hasMacros ? type : Types.worksheet;
}

/** Controls and objects come first: other parts of the sheet hold some of what a file needs for them. */
function readControls(input: SheetInput, length: number, links: PartLinks): ControlParts {
  const { stream } = input;
  const start = stream.cur;
  const root = new XmlElement('worksheet');
  let kept = '';
  items.read(stream, length, (item, size) => {
    if (item === T.Controls || item === T.OleObjects) worksheet.decodeItem(input, item, size, root);
    else if (item === T.LegacyDrawing) kept = stream.GetString2LE(size);
  });
  stream.Seek2(start);
  const records = root.child('formControls')?.children ?? [];
  const numbers = shapeNumbers(kept);
  const controls = spreadControls(links, records, numbers);
  spreadObjects(controls, root.child('oleObjects')?.children ?? [], numbers);
  input.standIns = controls.standIns;
  input.olderShapes = controls.shapes;
  return controls;
}

/** Where a sheet has no other drawings, those that stand for controls need a part of their own. */
function addControls(
  root: XmlElement,
  { controls, objects }: ControlParts,
  links: PartLinks,
  standIns: readonly XmlElement[],
): void {
  if (standIns.length > 0) {
    const id = links.add(Types.drawings, () => xml('xdr:wsDr', {}, standIns));
    root.add(new XmlElement('drawing', { 'r:id': id }));
  }
  if (controls.length > 0) root.obtain('controls').children.push(...controls);
  if (objects.length > 0) root.obtain('oleObjects').children.push(...objects);
}

function completeSheet(
  root: XmlElement,
  number: number,
  links: PartLinks,
  settings: SheetSettings,
  controls: ControlParts,
): void {
  addViews(root, settings.windows);
  for (const view of root.child('sheetViews')?.children ?? []) completeView(view);
  const format = root.child('sheetFormatPr');
  if (format && format.get('defaultRowHeight') === undefined) format.set('defaultRowHeight', 15);
  const list = root.child('comments');
  const comments = list && spreadComments(list, settings.commentIds, settings.isNameless);
  if (comments) links.add(Types.worksheetComments, () => comments.notes);
  const threads = comments?.threads;
  if (threads) links.add(Types.threadedComments, () => threads);
  const legacy = addLegacyDrawing(
    links,
    root.child('legacyDrawing')?.text ?? '',
    comments?.cells ?? [],
    controls.shapes,
    new Set([...controls.objects, ...controls.controls].map(shapeOf)),
  );
  root.children = root.children.filter(({ name }) => name !== 'comments' && name !== 'legacyDrawing');
  if (legacy) root.add(new XmlElement('legacyDrawing', { 'r:id': legacy }));
  spreadRules(root, number);
  spreadParts(links, root, settings.isSlicerOfTable);
  worksheet.sort(dropEmptyLists(root).children);
  sinkExtensions(root);
}

/**
 * A selection belongs to the pane that is in use, and every view to a window. In further windows, the sheets may have moved:
 * with one that was selected there, programs would change that and the active one.
 */
function completeView(view: XmlElement): void {
  if (view.get('workbookViewId') === undefined) view.set('workbookViewId', 0);
  if (view.get('workbookViewId') !== '0') view.remove('tabSelected');
  // A pane that parts nothing is none.
  view.children = view.children.filter((child) => child.name !== 'pane' || child.get('xSplit') || child.get('ySplit'));
  const pane = view.child('pane')?.get('activePane');
  const selections = view.all('selection');
  if (pane && selections.length === 1 && selections[0]!.get('pane') === undefined) selections[0]!.set('pane', pane);
}

/**
 * Older programs are told to pass over what they cannot read. Form controls they find in their own drawing language; a second
 * element for one would hide it from programs that read both.
 */
export function newerOnly(element: XmlElement): XmlElement {
  const choice = (content: XmlElement, fallback?: XmlElement): XmlElement =>
    xml(
      'mc:AlternateContent',
      {},
      xml('mc:Choice', { ...declareNamespaces('x14'), Requires: 'x14' }, content),
      fallback && xml('mc:Fallback', {}, fallback),
    );
  if (element.name !== 'controls' && element.name !== 'oleObjects') return element;
  const list = new XmlElement(element.name);
  list.children = element.children.map((child) => {
    if (!settingsIn(child)) return child;
    if (isFormControl(child)) return choice(child);
    const plain = new XmlElement(child.name);
    plain.attributes.push(...child.attributes);
    return choice(child, plain);
  });
  // A list may not be empty for anybody.
  return element.children.every(isFormControl) ? choice(list) : list;
}

/** Writes a sheet whose rows are text already: as elements they would need a lot of room. */
export function writePart(
  file: TargetPackage,
  part: string,
  root: XmlElement,
  rows: CMemory,
  type: PartType = Types.worksheet,
): void {
  const memory = new CMemory(true);
  memory.Init(rows.pos + 16_384);
  const prefixes = usedPrefixes(root).add('mc');
  const declarations = { xmlns: spreadsheetNamespace, ...rootAttributes(prefixes) };
  const attributes = Object.entries(declarations).map(([name, value]) => ` ${name}="${value}"`);
  memory.WriteXmlString(`${xmlDeclaration}<${root.name}${attributes.join('')}>`);
  const before = ['sheetPr', 'dimension', 'sheetViews', 'sheetFormatPr', 'cols'];
  const isBefore = (element: XmlElement): boolean => before.includes(element.name);
  for (const child of root.children) if (isBefore(child)) writeElement(memory, child);
  if (type !== Types.dialogsheet) {
    memory.WriteXmlString('<sheetData>');
    memory.WriteBuffer(rows.GetData());
    memory.WriteXmlString('</sheetData>');
  }
  for (const child of root.children) if (!isBefore(child)) writeElement(memory, newerOnly(child));
  memory.WriteXmlString(`</${root.name}>`);
  file.add(part, memory.GetData(), type.contentType);
}
