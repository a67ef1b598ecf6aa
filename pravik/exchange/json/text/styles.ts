import {
  styletype_Character,
  styletype_Numbering,
  styletype_Paragraph,
  styletype_Table,
} from '../../../common/base/codes/binary/documentProperties.ts';
import { methodsOf } from '../../../common/base/methods.ts';
import { CStyle } from '../../../word/styles/CStyle.ts';
import { CTableStylePr } from '../../../word/styles/CTableStylePr.ts';
import { type ConditionalPart, conditionalParts } from '../../../word/styles/conditionalParts.ts';
import { defaultOfType } from '../../../word/styles/stylesRoles.ts';
import { flag, isObject, type JsonObject, node, number, objectOf, rowsOf, text, words } from '../base/node.ts';
import type { ReaderFromJSON } from '../ReaderFromJSON.ts';
import type { WriterToJSON } from '../WriterToJSON.ts';
import { paragraphProperties } from './paragraphProperties.ts';
import { cellProperties, rowProperties, tableProperties } from './tableProperties.ts';
import { textProperties } from './textProperties.ts';

const kinds = words({
  paragraph: styletype_Paragraph,
  character: styletype_Character,
  table: styletype_Table,
  numbering: styletype_Numbering,
});

const part = rowsOf<CTableStylePr>();
/** What a table style does to one part of a table. */
const partNode = node(
  () => new CTableStylePr(),
  [
    part('rPr', 'TextPr', textProperties),
    part('pPr', 'ParaPr', paragraphProperties),
    part('tblPr', 'TablePr', tableProperties),
    part('trPr', 'TableRowPr', rowProperties),
    part('tcPr', 'TableCellPr', cellProperties),
  ],
);

/** What a style looks like, beside what it inherits. */
const lookKeys = ['rPr', 'pPr', 'tblPr', 'trPr', 'tcPr', 'tblStylePr'] as const;
const lookOf = (json: JsonObject, lists?: ReadonlyMap<unknown, string>): string =>
  JSON.stringify(
    lookKeys.map((key) => json[key]),
    (key, value) => (key === 'numId' ? (lists?.get(value) ?? value) : value),
  );

/** What the paragraphs of a list get from it. Its levels name styles, which have other ids elsewhere. */
function listLookOf(lists: unknown, id: unknown): string | null {
  const { num, abstractNum } = objectOf(lists);
  const list = objectOf(num)[String(id)];
  if (!isObject(list)) return null;
  const definition = objectOf(objectOf(abstractNum)[String(list['abstractNumId'])]);
  return JSON.stringify([definition['lvl'], list['lvlOverride']], (key, value) =>
    key === 'pStyle' ? undefined : value,
  );
}
const listIdOf = (style: JsonObject): unknown => objectOf(objectOf(style['pPr'])['numPr'])['numId'];

/** Some programs give the styles of their tables no name. */
const nameOf = ({ name, fileId }: JsonObject): string =>
  [name, fileId].find((one): one is string => typeof one === 'string' && one !== '') ?? '';

/** The words of the parts: "firstRow" for `TableFirstRow`. */
const wordOf = (name: ConditionalPart): string => name[5]!.toLowerCase() + name.slice(6);

export const styleWriting = methodsOf<WriterToJSON>()({
  /** The styles that were collected, by their ids. Writing one can collect others. */
  SerStylesForWrite(): JsonObject {
    const written: Record<string, JsonObject> = {};
    const { stylesForWrite } = this;
    for (const [id, style] of stylesForWrite?.styles ?? []) {
      written[id] = this.SerStyle(style);
      // Without it a table would lose the borders and margins that its style inherits.
      if (style.Type === styletype_Table && style.BasedOn) this.AddTableStyleForWrite(style.BasedOn);
    }
    return written;
  },
  /** What paragraphs and tables look like that have no style. */
  isDefaultStyle({ Id }: CStyle): boolean {
    const usual = this.document?.Styles?.Default;
    return usual?.Paragraph === Id || usual?.Table === Id;
  },
  /** Those of slides, by the names that files have for them. */
  SerTableStylesForWrite(): JsonObject {
    const styles = [...(this.stylesForWrite?.styles.values() ?? [])];
    return Object.fromEntries(styles.map((style) => [this.tableStyleName(style.GetId()), this.SerStyle(style)]));
  },
  SerStyle(style: CStyle): JsonObject {
    const parts = style
      .GetUsedParts()
      .flatMap(([name, own]) => (own.Is_Empty() ? [] : [[wordOf(name), partNode.write(own, this)] as const]));
    const { BasedOn, Next, Link } = style;
    return {
      styleId: style.GetId(),
      name: style.Name,
      ...(style.StyleId && { fileId: style.StyleId }),
      kind: kinds.write(style.Type, this),
      ...(BasedOn && { basedOn: BasedOn }),
      ...(Next && { next: Next }),
      ...(Link && { link: Link }),
      ...(this.isDefaultStyle(style) && { default: true }),
      custom: style.Custom,
      qFormat: style.qFormat,
      uiPriority: style.uiPriority,
      hidden: style.hidden,
      semiHidden: style.semiHidden,
      unhideWhenUsed: style.unhideWhenUsed,
      rPr: textProperties.write(style.TextPr, this),
      pPr: this.SerParaPr(style.ParaPr),
      ...(style.Type === styletype_Table && {
        tblPr: tableProperties.write(style.TablePr, this),
        trPr: rowProperties.write(style.TableRowPr, this),
        tcPr: cellProperties.write(style.TableCellPr, this),
        tblStylePr: Object.fromEntries(parts),
      }),
      type: 'style',
    };
  },
});

export const styleReading = methodsOf<ReaderFromJSON>()({
  /** Restores styles and joins them to each other. One that the document has just so is taken as it is. */
  StylesFromJSON(json: unknown): void {
    this.RestoredStylesMap.clear();
    for (const one of Object.values(objectOf(json))) this.findListOfStyle(objectOf(one));
    const made = Object.values(objectOf(json)).flatMap((one) => {
      const style = this.StyleFromJSON(one, objectOf(json));
      return style ? [[style, objectOf(one)] as const] : [];
    });
    const own = (id: unknown): string | null => this.RestoredStylesMap.get(String(id))?.GetId() ?? null;
    for (const [style, { basedOn, next, link }] of made) {
      style.Set_BasedOn(own(basedOn));
      style.Set_Next(own(next));
      style.Set_Link(own(link));
    }
  },

  /** A style of the document that is new, or looks now as the text says; null where it has the same one. */
  StyleFromJSON(json: unknown, others: JsonObject = {}): CStyle | null {
    const given = objectOf(json);
    const name = nameOf(given);
    const id = text.read(given['styleId'], this);
    const type = kinds.read(given['kind'], this);
    const { Styles: styles } = this.document;
    if (!isObject(json) || !name || !id || type === undefined || !styles) return null;
    const known = styles.Get(styles.GetStyleIdByName(name));
    // Only a text that begins a document says what its paragraphs and tables look like that have no style.
    const usual = this.isStart ? null : this.usualStyle(given);
    if (usual) {
      this.RestoredStylesMap.set(id, usual);
      return null;
    }
    const same = this.namesakes(name).find((one) => one.Type === type && this.isSameStyle(one, given, others));
    if (same) {
      this.RestoredStylesMap.set(id, same);
      return null;
    }
    const changed = this.isStart && known?.Type === type ? known : null;
    const style =
      changed ?? new CStyle(known ? this.freeStyleName(name) : name, null, null, type, type !== styletype_Table);
    if (!changed) {
      style.Custom = flag.read(given['custom'], this) ?? true;
      const fileId = text.read(given['fileId'], this);
      if (fileId && !styles.GetStyleByStyleId(fileId)) style.StyleId = fileId;
    }
    this.RestoredStylesMap.set(id, style);
    this.fillStyle(style, given, changed !== null);
    if (!changed) styles.Add(style);
    return style;
  },
  fillStyle(style: CStyle, given: JsonObject, isReplaced = false): void {
    style.Set_QFormat(flag.read(given['qFormat'], this) ?? null);
    style.Set_UiPriority(number.read(given['uiPriority'], this) ?? null);
    style.Set_Hidden(flag.read(given['hidden'], this) ?? null);
    style.Set_SemiHidden(flag.read(given['semiHidden'], this) ?? null);
    style.Set_UnhideWhenUsed(flag.read(given['unhideWhenUsed'], this) ?? null);
    style.Set_TextPr(textProperties.read(given['rPr'], this));
    style.Set_ParaPr(this.ParaPrFromJSON(given['pPr']));
    if (style.Type === styletype_Table) {
      style.Set_TablePr(tableProperties.read(given['tblPr'], this));
      style.Set_TableRowPr(rowProperties.read(given['trPr'], this));
      style.Set_TableCellPr(cellProperties.read(given['tcPr'], this));
      const parts = objectOf(given['tblStylePr']);
      for (const one of conditionalParts) {
        const own = this.TableStylePrFromJSON(parts[wordOf(one)]);
        if (own || isReplaced) style.SetPartsFromObject({ [one]: own });
      }
    }
  },
  /** A style for tables of slides, which know no others. */
  TableStyleFromJSON(json: unknown): CStyle | null {
    const given = objectOf(json);
    if (kinds.read(given['kind'], this) !== styletype_Table) return null;
    const style = new CStyle(text.read(given['name'], this) ?? '', null, null, styletype_Table);
    this.fillStyle(style, given);
    return style;
  },
  /** What the document has for a style that texts have without being given one. */
  usualStyle(given: JsonObject): CStyle | null {
    const { Styles: styles } = this.document;
    const type = kinds.read(given['kind'], this);
    if (given['default'] !== true || type === undefined || !styles) return null;
    return styles.Get(styles.Default[defaultOfType[type] ?? 'Paragraph']) ?? null;
  },
  /** The look of a style is also that of those below it. */
  isSameStyle(style: CStyle, given: JsonObject, others: JsonObject): boolean {
    if (lookOf(this.makeWriter().SerStyle(style)) !== lookOf(given, this.madeLists)) return false;
    const below = this.document.Styles?.Get(style.BasedOn);
    if (given['basedOn'] === undefined) return !below;
    const id = String(given['basedOn']);
    const base = others[id];
    if (!isObject(base)) return true;
    // A text that begins a document gives its look to the one of that very name.
    if (this.isStart) return below?.Name === nameOf(base);
    const usual = this.usualStyle(base);
    if (usual || !below) return below === usual;
    return this.isSameStyle(below, base, { ...others, [id]: null });
  },
  /** The styles of a name, also those that have got a number behind it when they came here before. */
  namesakes(name: string): CStyle[] {
    const { Styles: styles } = this.document;
    const found: CStyle[] = [];
    for (;;) {
      const style = styles?.Get(styles.GetStyleIdByName(found.length ? `${name} ${found.length}` : name));
      if (style) found.push(style);
      if (!style || this.isStart) return found;
    }
  },
  /** A list that the document has just so for a style goes on there. */
  findListOfStyle(given: JsonObject): void {
    const id = listIdOf(given);
    const look = listLookOf(this.parsedNumbering, id);
    if (look === null || this.madeLists.has(String(id))) return;
    for (const { ParaPr } of this.namesakes(nameOf(given))) {
      const list = this.document.Numbering.GetNum(ParaPr.NumPr?.NumId ?? '');
      if (!list) continue;
      const writer = this.makeWriter();
      writer.SerNumbering(list);
      if (listLookOf(writer.jsonWordNumberings, list.Id) !== look) continue;
      this.madeLists.set(String(id), list.Id);
      return;
    }
  },
  freeStyleName(name: string): string {
    const { Styles: styles } = this.document;
    for (let number = 1; ; number++) if (!styles?.GetStyleIdByName(`${name} ${number}`)) return `${name} ${number}`;
  },

  TableStylePrFromJSON(json: unknown): CTableStylePr | undefined {
    return partNode.read(json, this);
  },
});
