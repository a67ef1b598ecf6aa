import { g_oIdCounter, g_oTableId, History } from '../../common/base/globals.ts';
import { addMethods, type MethodsIn } from '../../common/base/methods.ts';
import type { KeptItems } from '../../common/base/records/keptItems.ts';
import * as defaults from '../../common/formatting/defaults.ts';
import { CParaPr } from '../../common/formatting/paragraph/CParaPr.ts';
import { CTableCellPr } from '../../common/formatting/table/CTableCellPr.ts';
import { CTablePr } from '../../common/formatting/table/CTablePr.ts';
import { CTableRowPr } from '../../common/formatting/table/CTableRowPr.ts';
import { CTextPr } from '../../common/formatting/text/CTextPr.ts';
import { CLock } from '../../common/history/coediting/CLock.ts';
import { isUsualName } from './builtInStyles.ts';
import type { CStyle } from './CStyle.ts';
import { g_oDocumentDefaultTableStylePr } from './CTableStylePr.ts';
import { type CompiledStyle, StyleCompiler, type SurroundingShape, type SurroundingTable } from './compileStyle.ts';
import type { StyledDocument } from './documentLinks.ts';
import { usualHeadingName } from './headingNames.ts';
import { addNewDocumentStyles, formatNewDocument } from './newDocument.ts';
import {
  CChangesStylesAdd,
  CChangesStylesDefaultParaPr,
  CChangesStylesDefaultTextPr,
  CChangesStylesRemove,
} from './stylesChanges.ts';
import { stylesCommands } from './stylesCommands.ts';
import { stylesLayout } from './stylesLayout.ts';
import { stylesLooks } from './stylesLooks.ts';
import { stylesRoles } from './stylesRoles.ts';
import { withoutInherited } from './withoutInherited.ts';

/** What documents start with: everything set. */
function createDefault() {
  const values = {
    ParaPr: new CParaPr(),
    TextPr: new CTextPr(),
    TablePr: new CTablePr(),
    TableRowPr: new CTableRowPr(),
    TableCellPr: new CTableCellPr(),
    Paragraph: null as string | null,
    Character: null as string | null,
    Table: null as string | null,
    Numbering: null as string | null,
  };
  values.ParaPr.InitDefault();
  values.TextPr.InitDefault();
  values.TablePr.InitDefault();
  values.TableRowPr.InitDefault();
  values.TableCellPr.InitDefault();
  return values;
}

/** What of a record differs from what every document starts with. */
function withoutUsual<T extends CParaPr | CTextPr>(record: T): T {
  const usual = new (record.constructor as new () => T)();
  usual.InitDefault();
  return withoutInherited(record, usual);
}

const groups = [stylesCommands, stylesLayout, stylesLooks, stylesRoles] as const;

export interface CStyles extends MethodsIn<typeof groups> {}

const idFrom = (name: string): string => name.toLowerCase().replace(/[^a-z0-9]/g, '');

/** The styles of a document, with the formatting that they all start from. */
export class CStyles {
  Id = g_oIdCounter.Get_NewId();
  Lock = new CLock();
  Style: Record<string, CStyle> = {};
  Default = createDefault();
  LogicDocument: StyledDocument | null = null;
  /** Whether the default formatting names a font for East Asian text. */
  ValidDefaultEastAsiaFont = false;
  private readonly compiler = new StyleCompiler(this);
  /** The formatting that the document itself starts from, over that of its compatibility mode. */
  private own: { ParaPr?: CParaPr; TextPr?: CTextPr } = {};
  /** The default formatting as the document brought it: what it says itself holds for as long as nobody changes it. */
  private started: { ParaPr?: CParaPr; TextPr?: CTextPr } = {};
  /** What the file says of its styles that nothing here knows. */
  kept: KeptItems | undefined = undefined;
  /** Ids of styles by the names that were asked for. */
  private readonly knownNames = new Map<string, string>();

  /** With `isCreateDefault` false the sheet stays empty; else it has the styles of a new document. */
  constructor(isCreateDefault?: boolean) {
    g_oTableId.Add(this, this.Id);
    if (isCreateDefault !== false) {
      addNewDocumentStyles(this);
      const { ParaPr, TextPr } = formatNewDocument();
      this.SetDocumentDefaults(ParaPr, TextPr);
    }
    this.OnChangeDefaultTextPr();
  }

  Get_Id(): string {
    return this.Id;
  }

  GetId(): string {
    return this.Id;
  }

  // The sheet

  Add(style: CStyle): string {
    History.Add(new CChangesStylesAdd(this, style.Id));
    this.Style[style.Id] = style;
    return style.Id;
  }

  Remove(styleId: string): void {
    if (!this.Style[styleId]) return;
    History.Add(new CChangesStylesRemove(this, styleId));
    delete this.Style[styleId];
  }

  Get(styleId: string | null | undefined): CStyle | null {
    return (styleId && this.Style[styleId]) || null;
  }

  GetName(styleId: string): string | null {
    return this.Get(styleId)?.Name ?? null;
  }

  /** Other capitals make another style, but for the names that all programs know. */
  GetStyleIdByName(name: string): string | null {
    const known = this.knownNames.get(name);
    if (known !== undefined && this.Style[known]?.Name === name) return known;
    const ids = Object.keys(this.Style);
    const found = ids.find((id) => this.Style[id]!.Name === name);
    if (found) this.knownNames.set(name, found);
    if (found || !isUsualName(name)) return found ?? null;
    const simple = name.toLowerCase();
    return ids.find((id) => this.Style[id]!.Name?.toLowerCase() === simple) ?? null;
  }

  /** A name like this that no style has. */
  freeName(name: string): string {
    let free = name;
    for (let number = 2; this.GetStyleIdByName(free); number++) free = `${name} (${number})`;
    return free;
  }

  /**
   * The style that a field's code names. Text processors write names as they show them, so in letters of another case and
   * in their own language; the ids that they give their styles come from the same names.
   */
  findNamedInCode(name: string): string | null {
    const own = this.GetStyleIdByName(name);
    if (own) return own;
    const [names, id] = [[name, usualHeadingName(name)].map((one) => one.toLowerCase()), idFrom(name)];
    const styles = Object.values(this.Style);
    const found =
      styles.find((style) => names.includes(style.Name?.toLowerCase() ?? '')) ??
      styles.find((style) => id && idFrom(style.StyleId ?? '') === id);
    return found?.Id ?? null;
  }

  GetStyleByStyleId(fileStyleId: string): CStyle | null {
    return Object.values(this.Style).findLast((style) => style.StyleId === fileStyleId) ?? null;
  }

  Copy(): CStyles {
    const copy = new CStyles(false);
    const { ParaPr, TextPr, TablePr, TableRowPr, TableCellPr, ...ids } = this.Default;
    copy.Default = {
      ...ids,
      ParaPr: ParaPr.Copy(),
      TextPr: TextPr.Copy(),
      TablePr: TablePr.Copy(),
      TableRowPr: TableRowPr.Copy(),
      TableCellPr: TableCellPr.Copy(),
    };
    for (const [id, style] of Object.entries(this.Style)) copy.Style[id] = style.Copy();
    copy.kept = this.kept;
    copy.OnChangeDefaultTextPr();
    copy.UpdateDefaultStyleLinks();
    return copy;
  }

  /** The style itself and all that inherit from it. */
  private_GetAllBasedStylesId(styleId: string): string[] {
    const found = [styleId];
    for (const [id, style] of Object.entries(this.Style)) {
      const seen = new Set<string>();
      let base = style.BasedOn;
      while (base && base !== styleId && !seen.has(base)) {
        seen.add(base);
        base = this.Style[base]?.BasedOn;
      }
      if (base === styleId && id !== styleId) found.push(id);
    }
    return found;
  }

  /** Adds the built-in styles that a document lacks, so that they can be chosen. */
  AddMissingStyles(hasTableStyles = true): void {
    const known = new Set(Object.keys(this.Style));
    g_oIdCounter.within('style', () => addNewDocumentStyles(this, hasTableStyles));
    for (const [id, style] of Object.entries(this.Style)) if (!known.has(id)) style.offer();
  }

  /** What a file must hold for text with these styles: they name others. */
  GetStylesForWrite(named: Iterable<string>): CStyle[] {
    const found = new Set<CStyle>();
    const waiting = [...named];
    while (waiting.length) {
      const style = this.Get(waiting.pop());
      if (!style || found.has(style)) continue;
      found.add(style);
      waiting.push(...[style.BasedOn, style.Next, style.Link].filter((id) => typeof id === 'string'));
    }
    return Object.values(this.Style).filter((style) => found.has(style));
  }

  // Formatting

  /** A style with all that it inherits; without an id the default style of the type. The result is the caller's own. */
  Get_Pr(
    styleId: string | null | undefined,
    type: number,
    tableStyle?: SurroundingTable,
    shapeStyle?: SurroundingShape,
  ): CompiledStyle {
    return this.compiler.Compile(styleId, type, tableStyle, shapeStyle);
  }

  /** The formatting that the document brings along, over that of its compatibility mode. */
  SetDocumentDefaults(ParaPr?: CParaPr | null, TextPr?: CTextPr | null): void {
    this.own = { ...(ParaPr && { ParaPr }), ...(TextPr && { TextPr }) };
    this.Default.ParaPr.Merge(ParaPr);
    this.Default.TextPr.Merge(TextPr);
    this.rememberStart();
    this.OnChangeDefaultTextPr();
  }

  private rememberStart(): void {
    const { ParaPr, TextPr } = this.Default;
    this.started = { ParaPr: ParaPr.Copy(), TextPr: TextPr.Copy() };
  }

  /** Sets what the rules of a program version start from. What the document itself brought along stays on top. */
  UpdateDefaultsDependingOnCompatibility(mode: number): void {
    const { ParaPr, TextPr, TablePr, TableRowPr, TableCellPr } = this.Default;
    for (const record of [ParaPr, TextPr, TablePr, TableRowPr, TableCellPr]) record.InitDefault(mode);
    ParaPr.Merge(this.own.ParaPr);
    TextPr.Merge(this.own.TextPr);
    defaults.g_oDocumentDefaultTextPr.InitDefault(mode);
    defaults.g_oDocumentDefaultParaPr.InitDefault(mode);
    defaults.g_oDocumentDefaultTablePr.InitDefault(mode);
    defaults.g_oDocumentDefaultTableCellPr.InitDefault(mode);
    defaults.g_oDocumentDefaultTableRowPr.InitDefault(mode);
    g_oDocumentDefaultTableStylePr.InitDefault(mode);
    this.rememberStart();
    this.OnChangeDefaultTextPr();
  }

  Set_DefaultTextPr(textPr: CTextPr): void {
    History.Add(new CChangesStylesDefaultTextPr(this, this.Default.TextPr, textPr));
    this.Default.TextPr = textPr;
    this.OnChangeDefaultTextPr();
  }

  Set_DefaultParaPr(paraPr: CParaPr): void {
    History.Add(new CChangesStylesDefaultParaPr(this, this.Default.ParaPr, paraPr));
    this.Default.ParaPr = paraPr;
    this.OnChangeDefaultTextPr();
  }

  OnChangeDefaultTextPr(): void {
    const { RFonts } = this.Default.TextPr;
    this.ValidDefaultEastAsiaFont = Boolean(RFonts.EastAsiaTheme || RFonts.EastAsia?.Name);
    this.compiler.Clear();
  }

  /** The defaults as files have them: what is the same in every document is left out, but where the file said it. */
  GetDefaultParaPrForWrite(): CParaPr {
    const { ParaPr } = this.Default;
    return (ParaPr.Is_Equal(this.started.ParaPr) && this.own.ParaPr) || withoutUsual(ParaPr);
  }

  GetDefaultTextPrForWrite(): CTextPr {
    const { TextPr } = this.Default;
    if (TextPr.Is_Equal(this.started.TextPr) && this.own.TextPr) return this.own.TextPr;
    // Elsewhere, another language may be the usual one.
    return Object.assign(withoutUsual(TextPr), { Lang: TextPr.Lang.Copy() });
  }
}
addMethods(CStyles, groups);
