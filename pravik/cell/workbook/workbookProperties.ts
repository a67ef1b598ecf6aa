/*
 * Gives the workbook its methods for fonts, colors, dates, scroll bars, calculation and
 * protection. For the fonts and colors of the theme, an apply method writes the old and the new
 * scheme to the history and then calls a setter that makes the change alone; dates and scroll bars
 * take a flag for the history instead. Calculation marks cells in the dependency graph first and
 * then has calcTree work through them. Font lists are gathered from global styles and from the
 * workbook's own shared strings.
 */
import {
  historyitem_Workbook_Calculate,
  historyitem_Workbook_ChangeColorScheme,
  historyitem_Workbook_ChangeFontScheme,
  historyitem_Workbook_Date1904,
  historyitem_Workbook_ShowHorizontalScroll,
  historyitem_Workbook_ShowVerticalScroll,
} from '../../common/base/codes/spreadsheetHistoryItems.ts';
import { setDate1904 } from '../../common/base/globals.ts';
import { methodsOf } from '../../common/base/methods.ts';
import { FontStyle } from '../../common/fonts/loading/FontStyle.ts';
import { CFont } from '../../common/fonts/selection/FontPickerByCharacter.ts';
import type { ClrScheme } from '../../common/format/theme/ClrScheme.ts';
import type { FontScheme } from '../../common/format/theme/FontScheme.ts';
import { getColorSchemeByIdx, getColorSchemeByName } from '../../common/format/theme/userColorSchemes.ts';
import { Range } from '../base/Range.ts';
import { sheetHistory } from '../history/SpreadsheetHistory.ts';
import { UndoRedoData_ClrScheme, UndoRedoData_FromTo, UndoRedoData_SingleProperty } from '../history/UndoRedoData.ts';
import { g_oUndoRedoWorkbook } from '../history/undoRedoClasses.ts';
import { g_oColorManager } from '../styles/colors.ts';
import { g_oDefaultFormat } from '../styles/defaultFormat.ts';
import type { Font } from '../styles/Font.ts';
import { g_StyleCache } from '../styles/StyleCache.ts';
import type { Workbook } from './Workbook.ts';

/** Which formulas are calculated again. */
export const c_oKweCalculateType = { All: 0, Workbook: 1, ActiveSheet: 2 } as const;

export const c_oKweWorkbookProtectType = { lockStructure: 0, lockWindows: 1, lockRevisions: 2 } as const;

type ScrollFlag = 'showVerticalScroll' | 'showHorizontalScroll';

const scrollItems = {
  showVerticalScroll: historyitem_Workbook_ShowVerticalScroll,
  showHorizontalScroll: historyitem_Workbook_ShowHorizontalScroll,
} as const;

export const workbookProperties = methodsOf<Workbook>()({
  /** Calculates what depends on cells that have changed. */
  sortDependency(): void {
    this.dependencyFormulas.calcTree();
  },

  getDefaultFont(): string {
    return g_oDefaultFormat.Font.getName() ?? '';
  },

  getDefaultSize(): number {
    return g_oDefaultFormat.Font.getSize() ?? 11;
  },

  /** The faces that its cells are seen in. */
  getSeenFaces(): CFont[] {
    const faces = new Map<string, CFont>();
    // The font's own boldness counts unless a caller gives another: add(usual, true) adds the bold
    // face of a font that is not bold itself. A missing font, or one without a name, adds nothing.
    const add = (font: Font | null | undefined, isBold = font?.getBold()): void => {
      const name = font?.getName();
      if (!name) return;
      const style = (isBold ? FontStyle.FontStyleBold : 0) | (font!.getItalic() ? FontStyle.FontStyleItalic : 0);
      // Style and name together are the key, so a face met again takes the same entry, while plain
      // and bold Calibri stay two: "0 Calibri" and "1 Calibri".
      faces.set(`${style} ${name}`, new CFont(name, style));
    };
    const { Font: usual } = g_oDefaultFormat;
    add(usual);
    // The heads of tables are bold by the style of the table.
    if (this.aWorksheets.some(({ TableParts }) => TableParts.length > 0)) add(usual, true);
    for (let index = 1; index <= g_StyleCache.getXfCount(); index++) add(g_StyleCache.getXf(index)?.font);
    // Runs inside a text can have fonts that no cell format holds.
    for (const font of this.sharedStrings.fonts()) add(font);
    return [...faces.values()];
  },

  /** The names of all fonts that the workbook shows texts in, or that its styles and its theme offer. */
  _generateFontMap(): Record<string, number> {
    // The record serves as a set: names are its keys, and Arial is in it for every workbook.
    const fonts: Record<string, number> = { Arial: 1 };
    const add = (name: string | null | undefined): void => {
      if (name) fonts[name] = 1;
    };
    add(g_oDefaultFormat.Font.fn);
    const { majorFont, minorFont } = this.theme?.themeElements.fontScheme ?? {};
    for (const font of [majorFont, minorFont]) for (const name of [font?.latin, font?.ea, font?.cs]) add(name);
    for (let index = 1; index <= g_StyleCache.getXfCount(); index++) add(g_StyleCache.getXf(index)?.font?.fn);
    this.sharedStrings.generateFontMap(fonts);
    this.CellStyles.generateFontMap(fonts);
    return fonts;
  },

  /** Dates count from 1904 rather than from 1900. */
  setDate1904(value: boolean, addToHistory = false): void {
    const old = this.workbookPr.Date1904;
    // The global setting and the workbook's own both change before formulas are calculated, so
    // that these count days the new way.
    setDate1904(value);
    this.workbookPr.setDate1904(value);
    // Formulas know days as well, also when this is taken back.
    if (value !== (old ?? false)) this.recalculate(c_oKweCalculateType.All, null);
    const ws = addToHistory ? this.getActiveWs() : null;
    // An unset old value counts as false: from null to false nothing is calculated above and no
    // entry is made here.
    if (!ws || value === (old ?? false)) return;
    const range = new Range(0, 0, ws.getColsCount(), ws.getRowsCount());
    const data = new UndoRedoData_FromTo(old ?? false, value);
    sheetHistory().Add(g_oUndoRedoWorkbook, historyitem_Workbook_Date1904, ws.getId(), range, data);
  },

  setScrollFlag(name: ScrollFlag, value: boolean | null, addToHistory: boolean): void {
    const old = this[name];
    // Null and false differ here, unlike in setDate1904: going from one to the other is a change
    // that the view hears of.
    if (old === value) return;
    if (addToHistory) {
      sheetHistory().Create_NewPoint();
      sheetHistory().Add(g_oUndoRedoWorkbook, scrollItems[name], null, null, new UndoRedoData_FromTo(old, value));
    }
    this[name] = value;
    this.handlers?.trigger('updateScrollVisibility');
  },

  setShowVerticalScroll(value: boolean | null, addToHistory = false): void {
    this.setScrollFlag('showVerticalScroll', value, addToHistory);
  },

  setShowHorizontalScroll(value: boolean | null, addToHistory = false): void {
    this.setScrollFlag('showHorizontalScroll', value, addToHistory);
  },

  rebuildColors(): void {
    g_oColorManager.rebuildColors();
  },

  setColorScheme(scheme: ClrScheme): void {
    this.theme?.changeColorScheme(scheme);
    this.themeChanges++;
    this.rebuildColors();
  },

  /** Cells whose fonts are those of the theme follow it. */
  setFontScheme(scheme: FontScheme): void {
    const { theme, fontNames } = this;
    // The set holds Font objects, not names: one that several lists share is handled once, while
    // two equal fonts are both renamed.
    const fonts = new Set<Font>([g_oDefaultFormat.Font, ...this.CellStyles.fonts(), ...this.sharedStrings.fonts()]);
    for (const { font } of g_StyleCache.xfs.list) if (font) fonts.add(font);
    // Names under the old scheme are kept before the theme changes, with the scheme object as key.
    // Going from scheme A to B and back to the same A finds them again: fonts known then get their
    // exact names back, and fonts that came under B are checked against the theme instead.
    if (theme)
      fontNames.set(theme.themeElements.fontScheme, new Map(Array.from(fonts, (font) => [font, font.getName()])));
    theme?.setFontScheme(scheme);
    this.themeChanges++;
    const names = fontNames.get(scheme);
    for (const font of fonts)
      if (names?.has(font)) font.setName(names.get(font)!);
      else font.checkSchemeFont(theme);
    this.handlers?.trigger('usualFontChanged');
  },

  applyFontScheme(scheme: FontScheme): void {
    const { theme } = this;
    if (!theme) return;
    const history = sheetHistory();
    history.Create_NewPoint();
    // The old scheme has to be read before setFontScheme replaces it. History is off during the
    // change, so that this one entry stands for all of it.
    const data = new UndoRedoData_FromTo(theme.themeElements.fontScheme, scheme);
    history.Add(g_oUndoRedoWorkbook, historyitem_Workbook_ChangeFontScheme, null, null, data);
    history.TurnOff();
    this.setFontScheme(scheme);
    history.TurnOn();
  },

  // Answers true only where a scheme was applied; without a scheme or a theme the history stays
  // untouched.
  applyColorScheme(scheme: ClrScheme | null | undefined): true | undefined {
    const { theme } = this;
    if (!scheme || !theme) return undefined;
    const history = sheetHistory();
    history.Create_NewPoint();
    const data = new UndoRedoData_ClrScheme(theme.themeElements.clrScheme, scheme);
    history.Add(g_oUndoRedoWorkbook, historyitem_Workbook_ChangeColorScheme, null, null, data);
    history.TurnOff();
    this.setColorScheme(scheme);
    history.TurnOn();
    return true;
  },

  changeColorScheme(name: string): true | undefined {
    return this.applyColorScheme(getColorSchemeByName(name) ?? this.theme?.getExtraClrScheme(name));
  },

  changeColorSchemeByIdx(index: number): true | undefined {
    return this.applyColorScheme(getColorSchemeByIdx(index));
  },

  /** Calculates formulas again: all of them, or those of one sheet. */
  recalculate(type: number, sheetId: string | null): void {
    // All and Workbook both take every sheet. ActiveSheet relies on sheetId: with null no sheet
    // matches, and no cell is marked.
    const isOneSheet = type === c_oKweCalculateType.ActiveSheet;
    for (const ws of this.aWorksheets) {
      if (isOneSheet && ws.getId() !== sheetId) continue;
      // Cells are only marked here; one calcTree after the loop handles them together, whichever
      // sheet they are on.
      ws.forEachFormula((_formula, cell) => this.dependencyFormulas.addToChangedCell(cell));
    }
    this.dependencyFormulas.calcTree(true);
  },

  /** The same because somebody asks for it: co-authors calculate too. */
  calculate(type: number, opt_sheetId: string | null = null): void {
    const isOneSheet = type === c_oKweCalculateType.ActiveSheet;
    // ActiveSheet without an id becomes the id of the sheet active now, since the entry below must
    // name that sheet wherever it is carried out.
    const sheetId = opt_sheetId ?? (isOneSheet ? (this.getActiveWs()?.getId() ?? null) : null);
    this.recalculate(type, sheetId);
    const history = sheetHistory();
    if (!history.CollaborativeEditing) return;
    history.Create_NewPoint();
    const data = new UndoRedoData_SingleProperty(type);
    history.Add(g_oUndoRedoWorkbook, historyitem_Workbook_Calculate, sheetId, null, data);
  },

  /** Whether the workbook is protected against changes of some kind. */
  getWorkbookProtection(type: number = c_oKweWorkbookProtectType.lockStructure): boolean {
    const { workbookProtection } = this;
    if (!workbookProtection) return false;
    if (type === c_oKweWorkbookProtectType.lockWindows) return workbookProtection.lockWindows === true;
    if (type === c_oKweWorkbookProtectType.lockRevisions) return workbookProtection.lockRevision === true;
    // Any other type ends here too and asks for the structure lock. A flag that is not set counts
    // as unlocked.
    return workbookProtection.lockStructure === true;
  },
});
