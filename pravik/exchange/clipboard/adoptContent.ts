import { styletype_Paragraph } from '../../common/base/codes/binary/documentProperties.ts';
import type { CParaPr } from '../../common/formatting/paragraph/CParaPr.ts';
import { NumPr } from '../../common/formatting/paragraph/NumPr.ts';
import type { CTextPr } from '../../common/formatting/text/CTextPr.ts';
import { ExecuteNoHistory } from '../../common/history/ExecuteNoHistory.ts';
import { ParaComment } from '../../word/annotations/ParaComment.ts';
import { takePlaceholders } from '../../word/binary/glossary.ts';
import type { CDocumentContent } from '../../word/content/CDocumentContent.ts';
import { noteReferencesOf, paragraphsOf, runsOf, tablesOf } from '../../word/content/walk.ts';
import type { CDocument } from '../../word/document/CDocument.ts';
import type { BlockElement } from '../../word/document/documentServices.ts';
import { copyNotesOf } from '../../word/notes/copyNotes.ts';
import type { CAbstractNum } from '../../word/numbering/CAbstractNum.ts';
import { CNum } from '../../word/numbering/CNum.ts';
import type { CNumbering } from '../../word/numbering/CNumbering.ts';
import { allItems } from '../../word/paragraph/items/itemWalks.ts';
import type { CopyOptions } from '../../word/run/copyOptions.ts';
import { noteOf } from '../../word/run/elements/noteReferences.ts';
import type { CStyle } from '../../word/styles/CStyle.ts';
import type { CStyles } from '../../word/styles/CStyles.ts';
import { withoutInherited } from '../../word/styles/withoutInherited.ts';
import { CSelectedContent } from '../../word/transfer/CSelectedContent.ts';
import { CSelectedElement } from '../../word/transfer/CSelectedElement.ts';
import type { DocumentPayload } from './documentPayload.ts';
import { inheritedLanguages, keepLanguages } from './keepLanguages.ts';
import { keepThemeLook } from './keepThemeLook.ts';

/** What comes from elsewhere, before it belongs to a document: its styles, lists and comments are its own. */
export type ForeignContent = Omit<DocumentPayload, 'images' | 'itemNumbers' | 'section'>;

type NewIds = ReadonlyMap<string, string>;

/** What a document starts from, as far as another one starts from something else: it says only what is unusual. */
function unlike<T extends CParaPr | CTextPr>(base: T | null, other: T): T {
  const all = new (other.constructor as new () => T)();
  all.InitDefault();
  all.Merge(base as never);
  return withoutInherited(all, other);
}

/** What a style of another document comes to without that document's own formatting below it. */
function withBase(style: CStyle, base: NonNullable<ForeignContent['base']>, { Default }: CStyles): void {
  if (style.BasedOn || style.Type !== styletype_Paragraph) return;
  const paraPr = unlike(base.ParaPr, Default.ParaPr);
  const textPr = unlike(base.TextPr, Default.TextPr);
  paraPr.Merge(style.ParaPr);
  textPr.Merge(style.TextPr);
  style.ParaPr = paraPr;
  style.TextPr = textPr;
}

/** A style that nobody has formatted here gets the stops that the text needs: page numbers in a table of contents hang on them. */
function takeTabs(known: CStyle, { ParaPr: { Tabs } }: CStyle): void {
  if (!known.isOffered || !Tabs?.Tabs.length || known.ParaPr.Tabs) return;
  const own = known.ParaPr.Copy();
  own.Tabs = Tabs.Copy();
  known.Set_ParaPr(own);
}

/**
 * A style that the document has by name stays as it is there; the others come along. To keep the look of the text, so do
 * those that look different.
 */
function adoptStyles({ styles, base }: ForeignContent, document: CDocument, keepsLook: boolean): NewIds {
  const ids = new Map<string, string>();
  const { Styles: sheet } = document;
  if (!sheet) return ids;
  const added: [CStyle, CStyle][] = [];
  const knownFor = ({ Name, StyleId }: CStyle): CStyle | null => {
    // Some files have styles without names, or several with the same one.
    const sameId = StyleId ? sheet.GetStyleByStyleId(StyleId) : null;
    if (sameId && (sameId.Name || '') === (Name || '')) return sameId;
    return sheet.Get(Name ? sheet.GetStyleIdByName(Name) : null);
  };
  if (keepsLook && base) for (const style of styles.values()) withBase(style, base, sheet);
  const given = new Map(Array.from(styles, ([id, style]) => [id, knownFor(style)]));
  /** The look of a style is also that of those below it. */
  const looksOther = (id: string | null | undefined, depth = 0): boolean => {
    const [style, known] = [styles.get(id ?? ''), given.get(id ?? '')];
    if (!style || !known || depth > styles.size) return false;
    return !known.isFormattedLike(style) || looksOther(style.BasedOn, depth + 1);
  };
  for (const [id, style] of styles) {
    const known = given.get(id);
    if (known?.Type === style.Type && !(keepsLook && looksOther(id))) {
      ids.set(id, known.Id);
      takeTabs(known, style);
      continue;
    }
    const own = style.Copy();
    if (known) own.Name = sheet.freeName(style.Name!);
    const isFree = style.StyleId && !sheet.GetStyleByStyleId(style.StyleId);
    own.StyleId = isFree ? style.StyleId : null;
    sheet.Add(own);
    ids.set(id, own.Id);
    added.push([style, own]);
  }
  const newId = (id: string | null | undefined): string | null => ids.get(id ?? '') ?? null;
  for (const [style, own] of added) {
    own.Set_BasedOn(newId(style.BasedOn));
    own.Set_Next(newId(style.Next));
    own.Set_Link(newId(style.Link));
  }
  return ids;
}

/**
 * Lists come as new ones, which count from their own start, but for those that the document has already. Those of one definition
 * go on counting together: where one begins anew, the next one goes on from there.
 */
function adoptLists({ Num }: CNumbering, { Numbering }: CDocument, known: NewIds): NewIds {
  const ids = new Map(known);
  const definitions = new Map<CAbstractNum, string>();
  for (const [id, own] of known) {
    const [definition, ownDefinition] = [Num[id]?.GetAbstractNum(), Numbering.GetNum(own)?.AbstractNumId];
    if (definition && ownDefinition && !definitions.has(definition)) definitions.set(definition, ownDefinition);
  }
  for (const list of Object.values(Num)) {
    if (ids.has(list.Id)) continue;
    const definition = list.GetAbstractNum();
    const shared = definition && definitions.get(definition);
    const own = shared ? new CNum(Numbering, shared) : Numbering.CreateNum();
    if (shared) Numbering.AddNum(own);
    else if (definition) {
      own.GetAbstractNum()?.Copy(definition);
      definitions.set(definition, own.AbstractNumId!);
    }
    for (const override of list.LvlOverride)
      if (override) own.SetLvlOverride(override.NumberingLvl?.Copy(), override.Lvl, override.StartOverride);
    ids.set(list.Id, own.Id);
  }
  return ids;
}

/** The blocks have no history yet: what they name is changed in place. */
function renameIn(blocks: readonly BlockElement[], styles: NewIds, lists: NewIds, known: CStyles): void {
  // What has no place in the map names a style of this document already.
  const styleOf = (id: string | undefined): string | undefined =>
    id === undefined ? undefined : (styles.get(id) ?? (known.Get(id) ? id : undefined));
  for (const paragraph of paragraphsOf(blocks)) {
    const { Pr, TextPr } = paragraph;
    Pr.PStyle = styleOf(Pr.PStyle);
    TextPr.Value.RStyle = styleOf(TextPr.Value.RStyle);
    for (const mark of allItems(paragraph.Content))
      if (mark instanceof ParaComment && mark.ReferencePr) mark.ReferencePr.RStyle = styleOf(mark.ReferencePr.RStyle);
    if (Pr.NumPr?.IsValid()) {
      const list = lists.get(Pr.NumPr.NumId!);
      Pr.NumPr = list ? new NumPr(list, Pr.NumPr.Lvl) : undefined;
    }
  }
  for (const { Pr } of runsOf(blocks)) Pr.RStyle = styleOf(Pr.RStyle);
  for (const table of tablesOf(blocks)) table.TableStyle = styleOf(table.TableStyle ?? undefined) ?? null;
}

/** A reference that is copied refers to a note of its own. */
export const copyNotes = (blocks: readonly BlockElement[], document: CDocument, options?: CopyOptions): void =>
  copyNotesOf(noteReferencesOf(blocks), document, options);

/** What was selected, and the texts of its notes. */
function withNotes(elements: readonly CSelectedElement[]): BlockElement[] {
  const blocks = elements.map(({ Element }) => Element);
  return [...blocks, ...noteReferencesOf(blocks).flatMap((element) => noteOf(element)?.Content ?? [])];
}

/**
 * Gives foreign content the names that a document has for its styles and lists, which are added there where they are
 * missing.
 */
export function adoptNames(
  content: ForeignContent,
  document: CDocument,
  keepsLook = false,
  knownLists: NewIds = new Map(),
): void {
  const { Elements, styles, numbering, base, theme } = content;
  const blocks = Elements.map(({ Element }) => Element);
  const all = withNotes(Elements);
  if (keepsLook && theme)
    keepThemeLook(
      { blocks: all, styles: styles.values(), numbering, base: [base?.ParaPr, base?.TextPr] },
      { from: theme, to: document.theme, colorMap: document.Get_ColorMap() },
    );
  const styleIds = adoptStyles(content, document, keepsLook);
  const definitionOf = (id: string | null | undefined): string | null | undefined =>
    id ? document.Numbering.GetNum(id)?.AbstractNumId : null;
  /** Levels know the styles that number by them, as long as these do. Lists of one definition share its levels. */
  const linkLevels = (id: string): void => {
    const list = document.Numbering.GetNum(id);
    for (let index = 0; list?.GetLvl(index); index++) {
      const linked = list.GetLvl(index)!.GetPStyle();
      if (!linked || document.Styles?.Get(linked)) continue;
      const style = document.Styles?.Get(styleIds.get(linked));
      const isNumbered = style && definitionOf(style.ParaPr.NumPr?.NumId) === list.AbstractNumId;
      list.SetLvlPStyle(index, isNumbered ? style.Id : null);
    }
  };
  if (keepsLook && base?.style) for (const { Pr } of paragraphsOf(blocks)) Pr.PStyle ??= base.style;
  /** Some files leave it to the levels to name their styles. */
  const levelOf = (id: string, { NumId, Lvl }: NumPr, lists = numbering): number | undefined => {
    const named = lists.Num[NumId!]?.FindLvlByStyle(id) ?? -1;
    return named < 0 ? Lvl : named;
  };
  // Some programs repeat with each paragraph how its style numbers it. It counts with those of that style here.
  const counted = paragraphsOf(all).flatMap(({ Pr }): [CParaPr, NumPr][] => {
    const id = Pr.PStyle ?? '';
    const list = styles.get(id)?.ParaPr.NumPr;
    if (!list?.NumId || Pr.NumPr?.NumId !== list.NumId || knownLists.has(list.NumId)) return [];
    const own = document.Styles?.Get(styleIds.get(id));
    const ownList = own?.ParaPr.NumPr;
    if (!ownList?.IsValid() || ownList.NumId === list.NumId || Pr.NumPr.Lvl !== (levelOf(id, list) ?? 0)) return [];
    return [[Pr, new NumPr(ownList.NumId, levelOf(own!.Id, ownList, document.Numbering) ?? 0)]];
  });
  const listIds = adoptLists(numbering, document, knownLists);
  if (document.Styles) renameIn(all, styleIds, listIds, document.Styles);
  for (const [paraPr, list] of counted) paraPr.NumPr = list;
  for (const [id, style] of styles) {
    const own = document.Styles?.Get(styleIds.get(id));
    const { NumPr: list } = style.ParaPr;
    if (!list?.NumId || own?.ParaPr.NumPr?.NumId !== list.NumId) continue;
    own.SetNumPr(listIds.get(list.NumId) ?? null, levelOf(id, list));
  }
  for (const list of Object.values(numbering.Num)) if (!knownLists.has(list.Id)) linkLevels(listIds.get(list.Id)!);
}

/** The texts of the headers and footers that sections bring along. */
function headersOf({ Elements, lastSection }: ForeignContent): BlockElement[] {
  const own = paragraphsOf(Elements.map(({ Element }) => Element)).flatMap(({ SectPr }) => SectPr ?? []);
  const sections = lastSection ? [...own, lastSection] : own;
  return sections.flatMap((section) =>
    section.GetAllHdrFtrs().flatMap(({ Content }) => (Content as CDocumentContent).Content as BlockElement[]),
  );
}

/** Makes foreign content such that it can be put into a document. Styles and lists of the document change on the way. */
export function adoptContent(content: ForeignContent, document: CDocument, keepsLook = false): CSelectedContent {
  const { Elements, comments, placeholders } = content;
  const headers = headersOf(content).map((block) => new CSelectedElement(block, true));
  const all = [...Elements, ...headers];
  // A part of a line goes into one in which people write on.
  const isInLine = Elements.length === 1 && !Elements[0]!.SelectedAll;
  const languages = isInLine ? null : inheritedLanguages(withNotes(all), content);
  adoptNames({ ...content, Elements: all }, document, keepsLook);
  if (languages && document.Styles) keepLanguages(languages, document.Styles);
  if (placeholders) ExecuteNoHistory(() => takePlaceholders(document, placeholders), null, []);
  const selected = new CSelectedContent();
  selected.IsForeign = true;
  for (const element of Elements) selected.Add(element);
  selected.SetLastSection(content.lastSection ?? null);
  ExecuteNoHistory(() => selected.EndCollect(document), null, []);
  const marks = selected.Comments.map(({ Comment }) => Comment).filter((mark) => mark instanceof ParaComment);
  for (const [id, Comment] of Object.entries(comments.GetAllComments())) {
    const own = marks.filter((mark) => mark.GetCommentId() === id);
    const Start = own.find((mark) => mark.IsCommentStart());
    const End = own.find((mark) => !mark.IsCommentStart());
    if (Start && End) selected.CommentsMarks[id] = { Start, End, Comment };
  }
  return selected;
}
