/*
 * Turns a workbook that is one text of plain XML into a package of the newer format, and offers
 * this as two conversions. The text is mended and then read once from front to back: styles, names
 * and settings are kept as they come, and each worksheet goes through a SheetReader straight into
 * a part of its own. The styles and the workbook part are added after the loop, since they depend
 * on what the sheets asked for. Damage and an early end are logged, and what could be read is
 * kept; only a file without a workbook or without sheets is refused.
 */
import { FORMAT } from '#pravik/common/base/codes/fileFormats.ts';
import { Types } from '#pravik/common/xml/package/partTypes.ts';
import type { Conversion } from '../index.ts';
import { sheetName } from '../odf/sheet/formulas.ts';
import { fileToBinary, fileToFile } from '../package/conversions.ts';
import { throughPackage } from '../package/foreignFile.ts';
import { DamagedFileError, decodePart } from '../package/SourcePackage.ts';
import { TargetPackage } from '../package/TargetPackage.ts';
import { addNewInformation, type Information } from '../properties/newInformation.ts';
import { xlsxToBinary } from '../xlsx/index.ts';
import { mendXml } from '../xml/mendXml.ts';
import { type XmlElement, xml } from '../xml/XmlElement.ts';
import { XmlTreeReader } from '../xml/XmlTreeReader.ts';
import { isOn, SheetReader, toA1 } from './SheetReader.ts';
import { withPagesAsTexts } from './texts.ts';
import { XmlStyles } from './XmlStyles.ts';

// Workbooks of the older edition that is one text of plain XML. Banks and bookkeeping programs write them, and call them .xls.

const ownNames = /^(Print_Area|Print_Titles|_FilterDatabase)$/;
/**
 * Entries without a name or a place are skipped. Names that the program itself uses get their
 * prefix, so Print_Area becomes _xlnm.Print_Area. With localSheetId a name holds for that sheet
 * alone.
 */
const namesOf = (given: readonly XmlElement[], localSheetId?: number): XmlElement[] =>
  given.flatMap((one) => {
    const [name, place] = [one.get('ss:Name'), one.get('ss:RefersTo')];
    if (!name || !place) return [];
    const hidden = isOn(one.get('ss:Hidden')) ? 1 : undefined;
    return [
      xml(
        'definedName',
        { name: ownNames.test(name) ? `_xlnm.${name}` : name, localSheetId, hidden },
        toA1(place, 0, 0),
      ),
    ];
  });

function informationOf(given: XmlElement): Information {
  const text = (name: string): string | undefined => given.child(`o:${name}`)?.text;
  return {
    ...{ title: text('Title'), subject: text('Subject'), creator: text('Author'), keywords: text('Keywords') },
    ...{ description: text('Description'), category: text('Category'), lastModifiedBy: text('LastAuthor') },
    ...{ created: text('Created'), modified: text('LastSaved'), company: text('Company'), manager: text('Manager') },
  };
}

export function xmlBookToPackage(bytes: Uint8Array, log: (line: string) => void): Uint8Array {
  // This has to come before the XML is read, because it changes the text that the reader gets.
  const text = withPagesAsTexts(decodePart(bytes));
  const reader = new XmlTreeReader(mendXml(text, (fault) => fault === 'isDamaged' && log('the workbook is damaged')));
  if (reader.openRoot()?.name !== 'ss:Workbook') throw new DamagedFileError('the file holds no workbook');
  const target = new TargetPackage('/xl', () => undefined, log);
  const main = Types.workbook.filename;
  target.linksOf('/').relate(Types.workbook.relationType, main);
  const links = target.linksOf(main);
  // A SheetReader takes the styles and the date system as they stand when its worksheet opens, so
  // they count for the sheets that follow them.
  let styles = new XmlStyles(undefined);
  let isFrom1904 = false;
  let activeTab: number | undefined;
  const names: XmlElement[] = [];
  const sheets: XmlElement[] = [];
  for (let part = reader.openChild(1); part; part = reader.openChild(1)) {
    if (part.name !== 'ss:Worksheet') {
      reader.readContent(part);
      if (part.name === 'ss:Styles') styles = new XmlStyles(part);
      else if (part.name === 'o:DocumentProperties') addNewInformation(target, informationOf(part));
      else if (part.name === 'ss:Names') names.push(...namesOf(part.children));
      else if (part.name === 'x:ExcelWorkbook') {
        isFrom1904 = part.child('x:Date1904') !== undefined;
        // Tab 0 becomes undefined too, which means the same, as the first tab is the default.
        activeTab = Number(part.child('x:ActiveSheet')?.text) || undefined;
      }
      continue;
    }
    // Counted from 0, as localSheetId wants it; sheetId is one more.
    const place = sheets.length;
    // The name of the part is needed before its content, because links and notes are related to it
    // while the sheet is read.
    const file = target.reserve(Types.worksheet.filename);
    const sheet = new SheetReader(
      reader,
      styles,
      target.linksOf(file),
      isFrom1904,
      isOn(part.get('ss:Protected')),
      log,
    );
    // The bytes, names and state asked for below are only there after this.
    sheet.read();
    target.add(file, sheet.toBytes(), Types.worksheet.contentType);
    names.push(...namesOf(sheet.names, place));
    const name = sheetName(part.get('ss:Name') || `Sheet${place + 1}`);
    const id = links.relate(Types.worksheet.relationType, file);
    sheets.push(xml('sheet', { name, sheetId: place + 1, state: sheet.state, 'r:id': id }));
  }
  if (sheets.length === 0) throw new DamagedFileError('the workbook has no sheets');
  if (reader.isCutOff) log('the file ends before the workbook does');
  // By now the cells of all sheets have asked for their looks.
  links.add(Types.workbookStyles, () => styles.toXml());
  const root = xml(
    'workbook',
    {},
    isFrom1904 ? xml('workbookPr', { date1904: 1 }) : undefined,
    xml('bookViews', {}, xml('workbookView', { activeTab })),
    xml('sheets', {}, sheets),
    names.length > 0 ? xml('definedNames', {}, names) : undefined,
  );
  target.addXml(main, Types.workbook.contentType, root);
  return target.save();
}

export const xmlBookRoads: readonly Conversion[] = [
  fileToBinary(FORMAT.xmlbook, FORMAT.xlsy, throughPackage(xmlBookToPackage, xlsxToBinary)),
  fileToFile(FORMAT.xmlbook, FORMAT.xlsx, xmlBookToPackage),
];
