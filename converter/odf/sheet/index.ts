/*
 * Turns the bytes of an open-document spreadsheet into a packed workbook. odsToPackage splits the
 * tables into sheets and those kept from other workbooks, gathers view settings and filters by
 * sheet, and has a SheetWriter write each sheet. Styles, cell copies and other workbooks are
 * objects that all sheets share, so the styles part and the workbook element are written only
 * after the last sheet. The position of a table among the sheets numbers it throughout: for the
 * active tab, for local names and for sheet ids.
 */
import { shiftReferences } from '#pravik/cell/base/shiftReferences.ts';
import { Types } from '#pravik/common/xml/package/partTypes.ts';
import { type PartLinks, TargetPackage } from '../../package/TargetPackage.ts';
import { nameBesideCells } from '../../xlsx/cells/references.ts';
import { type XmlElement, xml } from '../../xml/XmlElement.ts';
import { takeInformation } from '../base/information.ts';
import type { OdfElement } from '../base/OdfElement.ts';
import { OdfPackage } from '../base/OdfPackage.ts';
import { themeElement } from '../drawing/theme.ts';
import { CellStyles } from './CellStyles.ts';
import { placeOf } from './conditions.ts';
import { isFrom1904 } from './dates.ts';
import { filterElement } from './filters.ts';
import { columnName, formulaToA1, quoteSheet, rangeName, referenceToA1, sheetName } from './formulas.ts';
import { titlesOf } from './lines.ts';
import { OtherBooks } from './OtherBooks.ts';
import { pivotCaches } from './pivots.ts';
import { workbookProtection } from './protection.ts';
import { CellCopies, SheetWriter } from './SheetWriter.ts';

/** How a program showed each sheet last, by the names of the sheets. */
function viewSettings(pack: OdfPackage): Map<string, (name: string) => string | undefined> {
  // The keys are the names as the document has them, not the shortened ones of sheetName, so a
  // lookup must use table:name.
  const found = new Map<string, (name: string) => string | undefined>();
  for (const map of pack.settings?.descendants('config:config-item-map-named') ?? []) {
    if (map.get('config:name') !== 'Tables') continue;
    for (const entry of map.children) {
      const items = new Map(entry.children.map((item) => [item.get('config:name') ?? '', item.text]));
      found.set(entry.get('config:name') ?? '', (name) => items.get(name));
    }
  }
  return found;
}

/**
 * The settings of the sheet come from own; only isOff falls back on those of the whole document.
 * Settings count rows and columns from 0, references from 1, hence each + 1 below.
 */
function viewElement(
  own: (name: string) => string | undefined,
  whole: (name: string) => string | undefined,
  isActive: boolean,
): XmlElement {
  // Missing, unreadable and negative numbers become 0, so a sheet without settings starts at A1.
  const number = (name: string): number => Math.max(Number(own(name)) || 0, 0);
  // Only mode 2 gives panes: with any other, the position of the split is ignored.
  const frozen = (axis: string): number =>
    own(`${axis}SplitMode`) === '2' ? Math.max(Number(own(`${axis}SplitPosition`)) || 0, 0) : 0;
  const [xSplit, ySplit] = [frozen('Horizontal'), frozen('Vertical')];
  const hasPanes = xSplit > 0 || ySplit > 0;
  const pane = xSplit && ySplit ? 'bottomRight' : xSplit ? 'topRight' : 'bottomLeft';
  const zoom = Number(own('ZoomValue')) || 100;
  // Only "false" writes a 0. Otherwise the attribute is left out, and its default is to show.
  const isOff = (name: string): 0 | undefined => ((own(name) ?? whole(name)) === 'false' ? 0 : undefined);
  // Sheets without panes have their place in the part below on the left.
  const first = {
    column: Math.max(number(xSplit ? 'PositionRight' : 'PositionLeft'), xSplit),
    row: Math.max(number('PositionBottom'), ySplit),
  };
  // The part that scrolls cannot begin within the frozen one, hence the maximum above: two frozen
  // columns with PositionRight 0 and PositionBottom 4 give C5.
  const corner = `${columnName(first.column + 1)}${first.row + 1}`;
  const cursor = `${columnName(number('CursorPositionX') + 1)}${number('CursorPositionY') + 1}`;
  return xml(
    'sheetView',
    {
      showGridLines: isOff('ShowGrid'),
      showRowColHeaders: isOff('HasColumnRowHeaders'),
      showZeros: isOff('ShowZeroValues'),
      tabSelected: isActive ? 1 : undefined,
      topLeftCell: hasPanes || corner === 'A1' ? undefined : corner,
      zoomScale: zoom === 100 ? undefined : Math.min(Math.max(zoom, 10), 400),
      workbookViewId: 0,
    },
    hasPanes
      ? xml('pane', {
          xSplit: xSplit || undefined,
          ySplit: ySplit || undefined,
          topLeftCell: corner,
          activePane: pane,
          state: 'frozen',
        })
      : undefined,
    cursor === 'A1'
      ? undefined
      : xml('selection', { pane: hasPanes ? pane : undefined, activeCell: cursor, sqref: cursor }),
  );
}

/** What of a sheet is printed, and which rows and columns stand on every page. */
function printNames(table: OdfElement, localSheetId: number): XmlElement[] {
  const sheet = quoteSheet(table.get('table:name') ?? `Sheet${localSheetId + 1}`);
  const name = (kind: string, parts: readonly string[]): XmlElement[] =>
    parts.length > 0 ? [xml('definedName', { name: `_xlnm.${kind}`, localSheetId }, parts.join(','))] : [];
  // Spaces part the ranges, but those within quotes belong to the name of a sheet.
  const ranges = table.get('table:print-ranges')?.match(/(?:[^\s']|'[^']*')+/g) ?? [];
  const areas = ranges.map((range) => {
    // The sheet is cut off and put back in its quoted form, and the cells are pinned:
    // "Sheet1.A1:Sheet1.B2" becomes "Sheet1!$A$1:$B$2".
    const cells = referenceToA1(range).replace(/^.*!/, '');
    return `${sheet}!${cells.replace(/\$?([A-Z]+)\$?(\d+)/gi, '$$$1$$$2')}`;
  });
  const [columns, rows] = [titlesOf(table, 'column'), titlesOf(table, 'row')];
  // Both kinds go into one name, columns first, such as "Sheet1!$A:$B,Sheet1!$1:$2".
  const titles = [
    ...(columns ? [`${sheet}!$${columnName(columns[0])}:$${columnName(columns[1])}`] : []),
    ...(rows ? [`${sheet}!$${rows[0]}:$${rows[1]}`] : []),
  ];
  return [...name('Print_Area', areas), ...name('Print_Titles', titles)];
}

/**
 * numberOf is taken out of its object here and handed on, so it has to work without being called
 * on it.
 */
function definedNames(body: OdfElement, tables: readonly OdfElement[], { numberOf }: OtherBooks): XmlElement[] {
  const read = (owner: OdfElement, localSheetId?: number): XmlElement[] =>
    (owner.child('table:named-expressions')?.children ?? []).flatMap((node) => {
      const name = node.get('table:name');
      const range = node.get('table:cell-range-address');
      const written =
        range === undefined
          ? formulaToA1(node.get('table:expression') ?? '', undefined, numberOf)
          : referenceToA1(range, undefined, numberOf);
      // Here they are written for any cell, there for the first one.
      const base = placeOf(node.get('table:base-cell-address'));
      // A base in row 3 and column 2 gives shifts of -2 and -1, which rewrites the formula as if
      // it stood in A1. Without a base it stays as written.
      const formula = base ? shiftReferences(written, 1 - base.row, 1 - base.column, true) : written;
      return name && formula ? [xml('definedName', { name: nameBesideCells(name), localSheetId }, formula)] : [];
    });
  const all = [
    ...read(body),
    ...tables.flatMap((table, index) => [...read(table, index), ...printNames(table, index)]),
  ];
  // Workbooks that came from other programs can have what is printed as a name, too: that of the sheet holds.
  const keyOf = (name: XmlElement): string => `${name.get('localSheetId')} ${name.get('name')}`.toLowerCase();
  // A later entry replaces an earlier one with the same key, and printNames comes after read for
  // each sheet. The key holds the sheet, so a name of the workbook and one of a sheet can stand
  // side by side.
  const names = [...new Map(all.map((name) => [keyOf(name), name])).values()];
  const known = new Set(names.map((name) => name.get('name')?.toLowerCase()));
  for (const range of body.child('table:database-ranges')?.children ?? []) {
    // Those that programs make for themselves, for a filter or a query, begin with two lines.
    const name = rangeName(range.get('table:name') ?? '');
    const place = referenceToA1(range.get('table:target-range-address') ?? '');
    if (
      !name ||
      !/^(?!__)[\p{L}_][\p{L}\p{M}\p{N}_.]*$/u.test(name) ||
      known.has(name.toLowerCase()) ||
      !place.includes('!')
    )
      continue;
    // Only what follows the last "!" is pinned: a sheet called Q1 looks like a cell and would get
    // dollar signs in its name.
    const cells = place.lastIndexOf('!') + 1;
    const fixed = place.slice(cells).replace(/\$?([A-Z]+)\$?(\d+)/gi, '$$$1$$$2');
    names.push(xml('definedName', { name }, place.slice(0, cells) + fixed));
  }
  return names;
}

/** Formulas that need themselves are worked out again and again where the file wants it. */
function calculation(settings: OdfElement | undefined): XmlElement | undefined {
  const iteration = settings?.child('table:iteration');
  const isRounded = settings?.get('table:precision-as-shown') === 'true';
  const isRepeated = iteration?.get('table:status') === 'enable';
  // With neither setting the whole element is left out, and the usual calculation holds.
  if (!isRounded && !isRepeated) return undefined;
  return xml('calcPr', {
    iterate: isRepeated ? 1 : undefined,
    iterateCount: isRepeated ? iteration.count('table:steps', 1, 32_767, 100) : undefined,
    iterateDelta: isRepeated ? (iteration.get('table:maximum-difference') ?? 0.001) : undefined,
    fullPrecision: isRounded ? 0 : undefined,
  });
}

/** An open-document spreadsheet as a package of the open standard. */
export function odsToPackage(bytes: Uint8Array, log: (line: string) => void): Uint8Array {
  const pack = new OdfPackage(bytes, log);
  const body = pack.body('office:spreadsheet');
  const file = new TargetPackage('/xl', pack.pictures.source, log);
  const { workbook } = Types;
  const links = file.linksOf(workbook.filename);
  file.linksOf('/').relate(workbook.relationType, workbook.filename);
  const formats = new CellStyles(pack.contentStyles);
  const settings = viewSettings(pack);
  // What other workbooks held last lies in tables of their names.
  const isOther = (table: OdfElement): boolean => /^'.*'#/s.test(table.get('table:name') ?? '');
  const tables = body.all('table:table').filter((table) => !isOther(table));
  const otherBooks = new OtherBooks(body.all('table:table').filter(isOther));
  // An unknown or missing name gives -1, which becomes the first sheet. The search runs over the
  // sheets alone, as activeTab must not count tables of other workbooks.
  const active = Math.max(
    tables.findIndex((table) => table.get('table:name') === pack.setting('ActiveTable')),
    0,
  );
  // The keys are sheet names as referenceToA1 writes them, shortened and quoted, so the lookup
  // below goes through quoteSheet. Of several ranges on one sheet, the last holds.
  const filters = new Map<string, XmlElement>();
  for (const range of body.child('table:database-ranges')?.children ?? []) {
    if (range.get('table:display-filter-buttons') !== 'true') continue;
    // The split is at the last "!", since a quoted name may contain one itself.
    const [sheet = '', ref = ''] = referenceToA1(range.get('table:target-range-address') ?? '').split(/!(?=[^!]*$)/);
    filters.set(sheet, filterElement(range, ref));
  }
  const entryRules = body.child('table:content-validations')?.children ?? [];
  const sheetLinks = new Map<string, PartLinks>();
  const copies = new CellCopies();
  const sheets = tables.map((table, index) => {
    const name = table.get('table:name') ?? `Sheet${index + 1}`;
    const own = settings.get(name) ?? (() => undefined);
    const view = viewElement(own, (one) => pack.setting(one), index === active);
    // The name of the part is needed before its content: the writer adds links to it while it
    // works.
    const part = file.reserve(Types.worksheet.filename);
    const partLinks = file.linksOf(part);
    const id = links.relate(Types.worksheet.relationType, part);
    // Kept for pivotCaches, which runs once all sheets are written.
    sheetLinks.set(name, partLinks);
    const writer = new SheetWriter(table, pack, formats, partLinks, otherBooks, copies);
    const sheet = writer.root(view, filters.get(quoteSheet(name)), entryRules, index + 1, tables[index - 1]);
    file.addXml(part, Types.worksheet.contentType, sheet);
    const shown = pack.contentStyles.properties('table', table.get('table:style-name'), 'table').get('table:display');
    return xml('sheet', {
      name: sheetName(name),
      sheetId: index + 1,
      state: shown === 'false' ? 'hidden' : undefined,
      'r:id': id,
    });
  });
  // localSheetId is a position in the list of sheets, so this must get the same tables in the same
  // order as the loop above.
  const names = definedNames(body, tables, otherBooks);
  // The schema fixes the order of these children, and programs can refuse a workbook that breaks
  // it.
  const root = xml(
    'workbook',
    {},
    isFrom1904(pack) ? xml('workbookPr', { date1904: 1 }) : undefined,
    workbookProtection(body, log),
    xml('bookViews', {}, xml('workbookView', { activeTab: active || undefined })),
    xml('sheets', {}, sheets),
    otherBooks.element(links),
    names.length > 0 ? xml('definedNames', {}, names) : undefined,
    calculation(body.child('table:calculation-settings')),
    pivotCaches(body, file, links, sheetLinks),
  );
  links.add(Types.themeSpreadsheet, () =>
    themeElement(pack.contentStyles.font(pack.contentStyles.properties('table-cell', 'Default', 'text')) ?? 'Arial'),
  );
  // The sheets got formats to work with, so its root is taken only after all of them are written.
  file.addXml(Types.workbookStyles.filename, Types.workbookStyles.contentType, formats.root());
  links.relate(Types.workbookStyles.relationType, Types.workbookStyles.filename);
  file.addXml(workbook.filename, workbook.contentType, root);
  takeInformation(pack, file);
  return file.save();
}
