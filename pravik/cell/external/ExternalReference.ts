import { ExternalReferenceBase } from '../../common/base/ExternalReferenceBase.ts';
import type { KeptItems } from '../../common/base/records/keptItems.ts';
import { ExecuteNoHistory } from '../../common/history/ExecuteNoHistory.ts';
import type { Range } from '../base/Range.ts';
import { g_oRangeCache } from '../base/rangeCache.ts';
import { putScalar } from '../calculation/cellScalars.ts';
import type { DefinedName } from '../sheet/cells/formulaServices.ts';
import { Worksheet } from '../sheet/Worksheet.ts';
import type { Workbook } from '../workbook/Workbook.ts';
import { type ExternalCell, ExternalDefinedName, ExternalSheetDataSet } from './sheetCache.ts';

/** A link to what is no workbook: a server of data or an object. It is kept and listed, and never used. */
export class OtherLink extends ExternalReferenceBase {
  constructor(
    /** 1 for objects, 2 for servers. */
    readonly Type: 1 | 2,
    readonly Buffer: Uint8Array,
  ) {
    super();
  }

  override setId(): void {}

  override get isWorkbook(): boolean {
    return false;
  }
  /** What it leads to stands in its own element. */
  override get source(): string {
    const text = new TextDecoder('utf-16le').decode(this.Buffer);
    const [service, topic, program] = ['ddeService', 'ddeTopic', 'progId'].map(
      (key) => new RegExp(`\\b${key}="([^"]*)"`).exec(text)?.[1],
    );
    return [service, topic, program].filter(Boolean).join(' ');
  }
}

/** Another workbook that formulas read, and what is known of it. */
export class ExternalReference extends ExternalReferenceBase {
  DefinedNames: ExternalDefinedName[] = [];
  /** One for each sheet, at the place of its name. Files may lack those of which nothing is known. */
  SheetDataSet: ExternalSheetDataSet[] = [];
  SheetNames: string[] = [];
  readonly Type = 0;
  _id: string | null = null;
  /** From where the address leads, where that is not the folder of the workbook. */
  PathKind: string | null = null;
  kept?: KeptItems | undefined;
  /** The sheets that formulas read, made from the cells that are known. */
  worksheets: Record<string, Worksheet> = {};
  private workbook: Workbook | null = null;

  constructor(Id: string | null = null) {
    super();
    this.Id = Id;
  }

  /** What somebody chooses lies where they say. */
  override setId(id: string): void {
    super.setId(id);
    this.PathKind = null;
  }

  getWb(): Workbook | null {
    return this.workbook;
  }

  /** The place of a sheet. Names differ by more than the size of their letters. */
  getSheetByName(name: string): number | null {
    const wanted = name.toLowerCase();
    const place = this.SheetNames.findIndex((one) => one.toLowerCase() === wanted);
    return place < 0 ? null : place;
  }

  getSheetDataSetByName(name: string): ExternalSheetDataSet | null {
    const place = this.getSheetByName(name);
    return place === null ? null : (this.SheetDataSet.find(({ SheetId }) => SheetId === place) ?? null);
  }

  getSheetByIndex(place: number | null): Worksheet | null {
    return this.worksheets[this.SheetNames[place ?? -1] ?? ''] ?? null;
  }

  addSheetName(name: string, isWithData = false): void {
    this.SheetNames.push(name);
    if (isWithData) this.SheetDataSet.push(new ExternalSheetDataSet(this.SheetNames.length - 1));
    if (this.workbook) this.makeSheets(this.workbook);
  }

  private setOf(name: string): ExternalSheetDataSet {
    const known = this.getSheetDataSetByName(name);
    if (known) return known;
    if (this.getSheetByName(name) === null) {
      this.addSheetName(name, true);
      return this.SheetDataSet.at(-1)!;
    }
    const set = new ExternalSheetDataSet(this.getSheetByName(name));
    this.SheetDataSet.push(set);
    this.SheetDataSet.sort((first, second) => (first.SheetId ?? 0) - (second.SheetId ?? 0));
    return set;
  }

  /** The sheets stand in a workbook of their own, in their order, so that the names of the source mean the same. */
  private makeSheets(workbook: Workbook): void {
    ExecuteNoHistory(
      () => {
        for (const name of this.SheetNames.slice(workbook.aWorksheets.length)) {
          const ws = new Worksheet(workbook, workbook.aWorksheets.length);
          ws.sName = name;
          workbook.placeWorksheet(null, ws);
          this.worksheets[name] = ws;
        }
      },
      null,
      [],
    );
  }

  /** The known cells of a sheet as a sheet that formulas can read; null for one that the source lacks. */
  initWorksheet(name: string, owner: Workbook): Worksheet | null {
    const place = this.getSheetByName(name);
    if (place === null) return null;
    if (!this.workbook) {
      const workbook = ExecuteNoHistory(() => owner.createOther(), null, []);
      workbook.linkOwner = { workbook: owner, reference: this };
      workbook.dependencyFormulas.lockRecal();
      this.workbook = workbook;
      this.makeSheets(workbook);
      for (const sheet of this.SheetNames) this.initWorksheetFromSheetDataSet(sheet);
      this.initDefinedNamesInWorkbook(this.DefinedNames);
    }
    return this.getSheetByIndex(place);
  }

  /** Writes what is known into the sheet that formulas read. */
  initWorksheetFromSheetDataSet(name: string): void {
    const set = this.getSheetDataSetByName(name);
    const ws = this.getSheetByIndex(this.getSheetByName(name));
    if (set && ws) for (const { Cell } of set.Row) this.putCells(ws, Cell);
  }

  private putCells(ws: Worksheet, cells: readonly ExternalCell[]): void {
    const put = (cell: ExternalCell): void => {
      const range = cell.getRange();
      if (!range) return;
      const value = cell.getFormulaValue();
      ws._getCell(range.r1, range.c1, (target) => {
        if (value === null) target.cleanText();
        else putScalar(target, value);
        target.saveContent(true);
      });
    };
    ExecuteNoHistory(() => cells.forEach(put), null, []);
  }

  private initDefinedNamesInWorkbook(names: readonly ExternalDefinedName[]): void {
    for (const name of names)
      if (name.Name && name.formula)
        this.workbook?.dependencyFormulas.addDefNameOpen(name.Name, name.formula, name.SheetId, null, 0);
  }

  /** The sheet in which the formula of a name is read, and that formula. */
  getName(name: string, sheet: string, owner: Workbook): { ws: Worksheet; formula: string } | null {
    const place = sheet ? this.getSheetByName(sheet) : null;
    const wanted = name.toLowerCase();
    const found = this.DefinedNames.filter((one) => one.Name?.toLowerCase() === wanted);
    const own = found.find(({ SheetId }) => SheetId === place) ?? found.find(({ SheetId }) => SheetId === null);
    const ws = own && this.initWorksheet(this.SheetNames[own.SheetId ?? place ?? 0] ?? '', owner);
    return own?.formula && ws ? { ws, formula: own.formula } : null;
  }

  /** Takes in a name that formulas use. What it stands for is not known yet. */
  addName(name: string, sheet: string): void {
    const place = sheet ? this.getSheetByName(sheet) : null;
    const wanted = name.toLowerCase();
    if (this.DefinedNames.some((one) => one.Name?.toLowerCase() === wanted && one.SheetId === place)) return;
    const added = new ExternalDefinedName();
    added.Name = name;
    added.SheetId = place;
    this.DefinedNames.push(added);
  }

  isKnown(name: string, range: Range): boolean {
    return this.getSheetDataSetByName(name)?.isKnown(range) ?? false;
  }

  hasUnread(name: string, range: Range): boolean {
    return this.getSheetDataSetByName(name)?.hasUnread(range) ?? false;
  }

  isWhole(name: string, range: Range): boolean {
    return this.getSheetDataSetByName(name)?.isWhole(range) ?? false;
  }

  /** What the formulas of a file read is known, even where the file has nothing there. */
  noteAsked(name: string, range: Range): void {
    if (this.getSheetByName(name) === null) return;
    if (!this.getSheetDataSetByName(name)) this.setOf(name).isSilent = true;
    this.setOf(name).noteAsked(range);
  }

  /** Lets a new formula find errors where nobody has read the source yet. Answers whether there were such cells. */
  addUnknown(name: string, range: Range): boolean {
    const set = this.setOf(name);
    if (set.wasAsked(range)) return false;
    const cells = set.addUnknown(range);
    if (cells.length === 0) return false;
    const ws = this.getSheetByIndex(this.getSheetByName(name));
    if (ws) this.putCells(ws, cells);
    return true;
  }

  /**
   * Takes what the source holds now, in the cells that are known and in those that are read besides. Of sheets that it lacks,
   * the known values stay: somebody may have chosen the wrong file. Answers which ones those are.
   */
  updateFrom(source: Workbook, wanted: ReadonlyMap<string, readonly Range[]>): string[] {
    const missing: string[] = [];
    // Only names that the source has go into the file.
    this.DefinedNames = this.DefinedNames.filter(
      ({ Name, SheetId, RefersTo }) => RefersTo !== null || this.findName(source, Name, SheetId),
    );
    const names = new Map(this.SheetNames.map((name) => [name, wanted.get(name) ?? []]));
    for (const name of this.DefinedNames) {
      const known = this.findName(source, name.Name, name.SheetId);
      if (!known) continue;
      name.RefersTo = `=${known.Ref}`;
      const [, quoted, plain, cells = ''] = /^(?:'((?:[^']|'')+)'|([^'!]+))!([^!]+)$/.exec(known.Ref) ?? [];
      const range = g_oRangeCache.getKweRange(cells);
      const own = quoted?.replaceAll("''", "'") ?? plain ?? '';
      const sheet = this.SheetNames[this.getSheetByName(own) ?? -1] ?? own;
      if (range && sheet) names.set(sheet, [...(names.get(sheet) ?? []), range]);
    }
    for (const [name, ranges] of names) {
      const sheet = source.getWorksheetByName(name);
      const set = this.setOf(name);
      set.RefreshError = sheet ? null : true;
      if (!sheet) {
        if (ranges.length > 0 || set.Row.length > 0) missing.push(name);
        continue;
      }
      set.isSilent = false;
      set.updateFromSheet(sheet);
      set.initFromSheet(sheet, ranges);
    }
    this.refreshSheets();
    return missing;
  }

  private findName(source: Workbook, name: string | null, sheet: number | null): DefinedName | undefined {
    const scope = this.scopeIn(source, sheet);
    return source.dependencyFormulas.defNames.find(
      (one) => one.Name.toLowerCase() === name?.toLowerCase() && one.LocalSheetId === scope,
    );
  }

  private scopeIn(source: Workbook, place: number | null): string | null {
    return place === null ? null : (source.getWorksheetByName(this.SheetNames[place] ?? '')?.getId() ?? '');
  }

  /** The sheets stay the same: charts and formulas wait for what is written there. */
  private refreshSheets(): void {
    if (!this.workbook) return;
    this.makeSheets(this.workbook);
    for (const name of this.SheetNames) this.initWorksheetFromSheetDataSet(name);
    this.workbook.dependencyFormulas.setNames([]);
    this.initDefinedNamesInWorkbook(this.DefinedNames);
  }

  clone(isWithSheets = false): ExternalReference {
    const copy = new ExternalReference(this.Id);
    copy.DefinedNames = this.DefinedNames.map((name) => name.clone());
    copy.SheetDataSet = this.SheetDataSet.map((set) => set.clone());
    copy.referenceData = this.referenceData && { ...this.referenceData };
    copy._id = this._id;
    copy.PathKind = this.PathKind;
    copy.kept = this.kept;
    if (isWithSheets) copy.SheetNames = [...this.SheetNames];
    return copy;
  }
}
