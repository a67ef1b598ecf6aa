/*
 * Gathers the parts of a workbook package and writes them as the tables of a spreadsheet's binary.
 * `read` runs the whole conversion, and its order matters: shared texts, persons, palette and lost
 * formats are collected first, because later tables and the sheets are written with them. The
 * sheets work on the same objects, so the lost entries are told and the shared texts written only
 * after the last sheet.
 */
import { c_oSer_OtherType, SpreadsheetTable as Table } from '#pravik/common/base/codes/binary/spreadsheetBinary.ts';
import { closeItem } from '#pravik/common/base/memory/itemFraming.ts';
import { Types } from '#pravik/common/xml/package/partTypes.ts';
import { equation, equationAlignment } from '../docx/tables/equations.ts';
import { theme } from '../drawingml/theme.ts';
import { LostEntries } from '../package/LostEntries.ts';
import { PartReader } from '../package/PartReader.ts';
import { DamagedFileError } from '../package/SourcePackage.ts';
import { onOff } from '../xml/scalars.ts';
import { XmlElement } from '../xml/XmlElement.ts';
import { type Persons, personKey } from './comments.ts';
import { errorsIn } from './errorValues.ts';
import { liftExtensions } from './extensions.ts';
import { gatherCaches } from './furtherParts.ts';
import { type SheetEntry, writeSheet } from './SheetReader.ts';
import { SharedStrings } from './sharedStrings.ts';
import type { SpreadsheetEncoder } from './state.ts';
import { parseRgb, standardPalette } from './tables/colors.ts';
import { persons as personsTable } from './tables/persons.ts';
import { stylesTable } from './tables/styles.ts';
import { workbookTable } from './tables/workbook.ts';

/** What relationships lead to and the binary has in tables of its own. */
const toldKinds = new Set([
  ...['worksheet', 'chartsheet', 'dialogsheet', 'macrosheet', 'xlMacrosheet', 'xlIntlMacrosheet'],
  ...['theme', 'styles', 'sharedStrings', 'person', 'externalLink', 'sheetMetadata'],
  ...['pivotCacheDefinition', 'slicerCache', 'timelineCache', 'editorMacros'],
  ...['rdRichValue', 'rdRichValueStructure', 'rdRichValueTypes'],
]);

/** What formats of cells are made of. */
const formatLists = { fonts: 'font', fills: 'fill', borders: 'border', dxfs: 'dxf', cellXfs: 'xf' };

/** The rows of a workbook's only sheet as the binary has them, and the texts that they name: XML of them would take most of the time. */
export interface ReadyRows {
  readonly records: Uint8Array;
  readonly texts: readonly string[];
}

/** Reads a workbook with its parts into the main table of a spreadsheet's binary. */
export class WorkbookReader extends PartReader implements SpreadsheetEncoder {
  readonly equation = equation;
  readonly equationAlignment = equationAlignment;
  /**
   * Stays the standard one unless the styles bring indexed colors; `read` settles it before the
   * table of styles is written.
   */
  palette: readonly number[] = standardPalette;
  protected override readonly told = toldKinds;
  /**
   * Taken when the object is made, while `part` is still that of the workbook. `read` sets `part`
   * back from here.
   */
  private readonly links = this.part;
  private strings = new SharedStrings();

  read(ready?: ReadyRows): void {
    const { memory, file } = this;
    const workbook = liftExtensions(this.readPart(this.main) ?? new XmlElement('workbook'));
    const sheets = this.listSheets(workbook);
    // Room for the length of the main table, which is known only when `closeItem` ends it.
    // `WorkbookWriter.write` reads this number before anything else.
    memory.WriteLong(0);
    const start = memory.pos;
    const strings = file.related(this.main, 'sharedStrings');
    // This has to come before the sheets get their context, which holds the object itself and not
    // the field.
    if (ready) this.strings = new SharedStrings(ready.texts);
    this.strings.read((strings && file.read(strings)) ?? '');
    this.writeTheme();
    const persons = this.writePersons();
    const styles = this.readRelated('styles');
    if (styles) this.readPalette(styles);
    const lost = this.findLostFormats(styles);
    this.writeTable(Table.Styles, stylesTable, styles && liftExtensions(styles));
    this.part = this.links;
    gatherCaches(this.links, workbook);
    this.writeTable(Table.Workbook, workbookTable, workbook);
    const isFrom1904 = onOff.encode(workbook.child('workbookPr')?.get('date1904') ?? '0') === 1;
    this.writeItem(Table.Worksheets, () => {
      const errors = errorsIn((relation) => this.readRelated(relation));
      const { strings, told, log } = this;
      const context = { file, strings, errors, persons, isFrom1904, told, rows: ready?.records, lost, log };
      // With `some`, writing would stop at the first sheet that succeeds; `map` writes all of them
      // and only then asks whether there was one.
      const isAnyThere = sheets.map((sheet) => writeSheet(this, sheet, context)).includes(true);
      if (!isAnyThere) throw new DamagedFileError('the file holds no sheet');
    });
    lost.tell(this.log);
    // Cells can add texts: the table comes behind them.
    this.writeItem(Table.SharedStrings, () => this.strings.write(this));
    this.writeInformation(Table);
    this.writeKeptParts(Table.PackageParts);
    closeItem(memory, start);
  }

  /** The sheets in the order of the workbook; in that of their names where it lists none. */
  private listSheets(workbook: XmlElement): SheetEntry[] {
    const { file, links } = this;
    const listed = workbook.child('sheets')?.children.filter(({ name }) => name === 'sheet') ?? [];
    // An empty name, and a number that is missing, zero or unreadable, give way to the place in
    // the list: a second sheet without either becomes Sheet2 with the id 2.
    const entries = listed.map((sheet, index) => ({
      name: sheet.get('name') || `Sheet${index + 1}`,
      id: Number(sheet.get('sheetId')) || index + 1,
      state: sheet.get('state'),
      part: links.part(sheet.get('r:id') ?? ''),
    }));
    // A part that is listed twice stands there once.
    const found = new Set<string>();
    // Entries without a part pass, as there is nothing to compare. `add` answers the set itself,
    // which is always true, so the first entry for a part is kept and later ones are dropped.
    const isFirst = ({ part }: SheetEntry): boolean => !part || (!found.has(part.uri) && Boolean(found.add(part.uri)));
    // One entry that leads to a part is enough to go by the list. Otherwise the worksheets found
    // in the package are taken, and the entries lend them name, id and state by position.
    if (entries.some(({ part }) => part)) return entries.filter(isFirst);
    return file.numbered(Types.worksheet).map((part, index) => {
      const { name = `Sheet${index + 1}`, id = index + 1, state } = entries[index] ?? {};
      return { name, id, state, part };
    });
  }

  private writeTheme(): void {
    const root = this.readRelated('theme');
    if (root) this.writeItem(Table.Other, () => this.writeTable(c_oSer_OtherType.Theme, theme, root));
  }

  private writePersons(): Persons {
    const list = this.readRelated('person');
    this.writeTable(Table.Persons, personsTable, list);
    // Without a list of persons, the map is empty.
    return new Map(list?.children.map((person) => [personKey(person.get('id') ?? ''), person]));
  }

  private findLostFormats(styles: XmlElement | undefined): LostEntries {
    const lost = new LostEntries();
    for (const [list, entry] of Object.entries(formatLists)) lost.add(entry, styles?.peek(list));
    // Cell formats name a number format by its `numFmtId`, but fonts, fills and borders by their
    // place in the list.
    lost.add('numFmt', styles?.peek('numFmts'), 'numFmtId');
    for (const list of ['cellStyleXfs', 'cellXfs']) lost.lookAt(styles?.peek(list)?.children ?? []);
    return lost;
  }

  private readPalette(styles: XmlElement): void {
    const lists = styles.child('colors');
    // A trial edition had the colors of the theme here as well.
    if (lists) lists.children = lists.children.filter(({ name }) => name !== 'themeColors');
    const colors = lists?.child('indexedColors')?.children;
    if (!colors) return;
    // The palette keeps its standard length. A file that lists eight colors replaces the places 0
    // to 7; places without a readable color keep the standard one, and colors beyond the end are
    // left out.
    this.palette = standardPalette.map((color, index) => parseRgb(colors[index]?.get('rgb') ?? '') ?? color);
  }
}
