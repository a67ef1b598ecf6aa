import { styletype_Paragraph } from '../../common/base/codes/binary/documentProperties.ts';
import { methodsOf } from '../../common/base/methods.ts';
import type { CParaPr } from '../../common/formatting/paragraph/CParaPr.ts';
import type { CTextPr } from '../../common/formatting/text/CTextPr.ts';
import { ExecuteNoHistory } from '../../common/history/ExecuteNoHistory.ts';
import { getDefaultStyleName, getDefaultStyleObject, isFormatStyle } from './builtInStyles.ts';
import { CStyle } from './CStyle.ts';
import type { CStyles } from './CStyles.ts';
import type { kwe_CStyle } from './kwe_CStyle.ts';
import { giveList, isListStyle } from './listStyles.ts';
import type { StyleDefinition } from './StyleDefinition.ts';
import { defaultNames, defaultOfType } from './stylesRoles.ts';

/** A style in a list whose styles refer to each other by keys of their own. */
export interface ListedStyle extends StyleDefinition {
  StyleId?: string;
  Default?: boolean;
}

/** Lets a built-in style refer to the styles that its definition names. */
function linkByNames(styles: CStyles, style: CStyle, { Link, BasedOn, Next }: StyleDefinition): void {
  const idOf = (key: string): string | null => styles.GetStyleIdByName(getDefaultStyleName(key) ?? '');
  if (Link) style.SetLink(idOf(Link));
  if (BasedOn) style.SetBasedOn(idOf(BasedOn));
  if (Next) style.SetNext(idOf(Next));
}

export const stylesCommands = methodsOf<CStyles>()({
  /** Lets all that refers to a style refer to the one that takes its place. */
  RemapIdReferences(oldId: string, newId: string): void {
    for (const style of Object.values(this.Style)) {
      if (style.BasedOn === oldId) style.Set_BasedOn(newId);
      if (style.Next === oldId) style.Set_Next(newId);
      if (style.Link === oldId) style.Set_Link(newId);
    }
    const ids = this.defaultIds();
    for (const name of defaultNames) if (ids[name] === oldId) ids[name] = newId;
    this.SetDefaultIds(ids);
    const document = this.LogicDocument;
    if (!document) return;
    for (const paragraph of document.getParagraphsOfAllTexts({ All: true })) {
      if (paragraph.Pr.PStyle === oldId) paragraph.SetPStyle(newId);
      paragraph.CheckRunContent((run) => {
        if (run.Pr.RStyle === oldId) run.Set_RStyle(newId);
        return false;
      });
    }
    for (const table of document.GetAllTables()) if (table.TableStyle === oldId) table.Set_TableStyle2(newId);
  },

  /** Takes a style out of the list of styles: a built-in one gets its first look back, any other one goes. */
  Remove_StyleFromInterface(styleId: string): void {
    const style = this.Get(styleId);
    if (!style) return;
    const definition = getDefaultStyleObject(style.Name ?? '');
    if (definition) {
      const { NumPr } = style.ParaPr;
      style.Clear(definition.Name, null, null, definition.Type);
      style.SetFromObject(definition);
      style.SetPartsFromObject(definition);
      linkByNames(this, style, definition);
      giveList(this, style, NumPr);
    } else {
      const link = this.Get(style.Link);
      const isPair = link?.Link === styleId && !getDefaultStyleObject(link.Name ?? '');
      this.dropStyles(isPair ? [style, link] : [style]);
    }
    this.Update_Interface(styleId);
  },

  /** Nothing refers to a style that is gone: its heirs go on with what it was based on itself. */
  dropStyles(gone: readonly CStyle[]): void {
    const ids = new Set(gone.map(({ Id }) => Id));
    const isGone = (id: string | null | undefined): id is string => typeof id === 'string' && ids.has(id);
    const document = this.LogicDocument;
    const paragraphs = document?.GetAllParagraphsByStyle([...ids]) ?? [];
    for (const style of Object.values(this.Style)) {
      if (ids.has(style.Id)) continue;
      let base = style.BasedOn;
      while (isGone(base)) base = this.Get(base)?.BasedOn;
      if (base !== style.BasedOn) style.Set_BasedOn(base);
      if (isGone(style.Next)) style.Set_Next(null);
      if (isGone(style.Link)) style.Set_Link(null);
    }
    for (const { Id, ParaPr } of gone) {
      const { NumId, Lvl = 0 } = ParaPr.NumPr ?? {};
      const num = NumId ? document?.GetNumbering()?.GetNum(NumId) : null;
      const level = num?.GetLvl(Lvl);
      if (level?.GetPStyle() === Id) {
        const free = level.Copy();
        free.SetPStyle(null);
        num!.SetLvl(free, Lvl);
      }
      this.Remove(Id);
    }
    for (const paragraph of paragraphs) paragraph.Style_Remove();
    for (const paragraph of document?.getParagraphsOfAllTexts({ All: true }) ?? [])
      paragraph.CheckRunContent((run) => {
        if (isGone(run.Pr.RStyle)) run.Set_RStyle(null);
        return false;
      });
  },

  Is_DefaultStyleChanged(name: string): boolean {
    const style = this.Get(this.GetStyleIdByName(name));
    const definition = getDefaultStyleObject(name);
    if (!style || !definition) return false;
    return ExecuteNoHistory(
      () => {
        const fresh = CStyle.fromObject(definition);
        if (!fresh) return false;
        linkByNames(this, fresh, definition);
        // Every document has lists of its own.
        if (isListStyle(style)) fresh.ParaPr.NumPr = style.ParaPr.NumPr?.Copy();
        return !fresh.Is_Equal(style);
      },
      undefined,
      [],
    );
  },

  /** Whether the file format knows a style of this name by itself. */
  Is_StyleDefaultOOXML(name: string): boolean {
    return isFormatStyle(name);
  },

  AddStylesFromObject(list: readonly ListedStyle[]): void {
    const added = new Map<string, { style: CStyle; source: ListedStyle }>();
    const defaults = this.defaultIds();
    for (const source of list) {
      const style = source.StyleId ? CStyle.fromObject(source) : null;
      if (!style) continue;
      added.set(source.StyleId!, { style, source });
      const id = this.Add(style);
      if (source.Default) defaults[defaultOfType[source.Type]!] = id;
    }
    this.SetDefaultIds(defaults);
    for (const { style, source } of added.values()) {
      const idOf = (key: string | undefined): string | undefined => (key ? added.get(key)?.style.Id : undefined);
      const [next, basedOn, link] = [idOf(source.Next), idOf(source.BasedOn), idOf(source.Link)];
      if (next) style.SetNext(next);
      if (basedOn) style.SetBasedOn(basedOn);
      if (link) style.SetLink(link);
    }
  },

  /** Gives a style another look, and the one for its text alone that of its text. */
  formatStyle(style: CStyle, textPr: CTextPr, paraPr: CParaPr): void {
    const own = textPr.Copy();
    own.RStyle = undefined;
    style.Set_TextPr(own);
    style.Set_ParaPr(paraPr, true);
    const link = this.Get(style.Link);
    if (style.Type === styletype_Paragraph && link?.Link === style.Id) link.Set_TextPr(own);
  },

  /** Makes a style that the user describes, or gives the one of that name its formatting. */
  Create_StyleFromInterface(source: kwe_CStyle): CStyle {
    const known = this.Get(this.GetStyleIdByName(source.get_Name()));
    const style = known ?? new CStyle(source.get_Name(), null, null, source.get_Type());
    if (!known) {
      style.Custom = !isFormatStyle(source.get_Name());
      style.Set_QFormat(true);
      style.Set_UiPriority(1);
      this.Add(style);
    }
    const basedOn = this.GetStyleIdByName(source.get_BasedOn());
    if (basedOn !== style.Id) style.Set_BasedOn(basedOn);
    style.Set_Next(this.GetStyleIdByName(source.get_Next()));
    this.formatStyle(style, source.get_TextPr(), source.get_ParaPr());
    const link = source.get_Link();
    if (link?.get_Name()) {
      link.put_Link(null);
      const linked = this.Create_StyleFromInterface(link);
      style.Set_Link(linked.Id);
      linked.Set_Link(style.Id);
    }
    this.Update_Interface(style.Id);
    return style;
  },

  /** Tells the interface that the list of styles has changed. */
  Update_Interface(_styleId: string): void {
    this.LogicDocument?.UpdateStylePanel?.();
  },
});
