import { CTextPr } from '../../common/formatting/text/CTextPr.ts';
import type { ThemeOwner } from '../../common/formatting/themeColors.ts';
import { lastOf } from '../../common/shapes/binary/drawingNumbers.ts';
import type { WriteDocumentText } from '../../common/shapes/binary/pptx_content_writer.ts';
import type { CComment } from '../annotations/CComment.ts';
import type { CCommentData } from '../annotations/CCommentData.ts';
import type { CParagraphBookmark } from '../annotations/CParagraphBookmark.ts';
import type { CDocumentContentBase } from '../content/CDocumentContentBase.ts';
import type { CDocument } from '../document/CDocument.ts';
import type { ParaDrawing } from '../drawing/ParaDrawing.ts';
import type { CFootEndnote } from '../notes/CFootEndnote.ts';
import { getDefaultStyleKey } from '../styles/builtInStyles.ts';
import type { CStyle } from '../styles/CStyle.ts';
import type { CStyles } from '../styles/CStyles.ts';

/** What the writers of the tables share during one save. */
export class DocSaveParams {
  /** The next id of a tracked change. */
  trackRevisionId = 0;
  /** The numbers under which lists are written. */
  readonly numbers = new Map<string, number>();
  /** How many levels of each list something stands on. */
  readonly usedLevels = new Map<string, number>();

  /** Headers and footers in the order in which sections name them. */
  readonly headers: { kind: number; content: CDocumentContentBase }[] = [];
  readonly footers: { kind: number; content: CDocumentContentBase }[] = [];
  /** Notes in the order of their references. */
  readonly footnotes: CFootEndnote[] = [];
  readonly endnotes: CFootEndnote[] = [];
  /** The building blocks that written controls show while they are empty. */
  readonly placeholders = new Set<string>();
  /** Controls around rows and cells that have been written: each is there once. */
  readonly writtenControls = new Set<object>();
  /** The ids of tracked moves by their names: those of the places that text has left, and of those that it came to. */
  moveRangeFromNameToId = new Map<string, number>();
  moveRangeToNameToId = new Map<string, number>();
  /** The starts of bookmarks in text that is left only because changes are tracked: it has come to another place with them. */
  leftBookmarks: ReadonlySet<CParagraphBookmark> = new Set();
  /** The parts of the file that are kept stand beside the text: it can refer to them. */
  hasKeptParts = false;
  /** What only layout has found out is written, too. */
  hasLayout = false;
  /** Whose theme the colours and fonts of text are from. */
  themeOwner: ThemeOwner | null = null;
  /** The theme has other colours, or fonts, than in the file: what names them beside the theme names the new ones. */
  hasNewColors = false;
  hasNewFonts = false;
  /** Writes the text of shapes. */
  writeText: WriteDocumentText | null = null;

  constructor(private readonly styles: CStyles | null = null) {}

  /** A text begins that is a part of its own in the file. */
  countRevisionsFrom(first: number): void {
    this.trackRevisionId = first;
    this.moveRangeFromNameToId.clear();
    this.moveRangeToNameToId.clear();
  }

  /** Writes something with the numbers that its tracked changes would have if there were no others. */
  writeAlone(write: () => void): void {
    const { trackRevisionId, moveRangeFromNameToId, moveRangeToNameToId } = this;
    this.trackRevisionId = 0;
    this.moveRangeFromNameToId = new Map();
    this.moveRangeToNameToId = new Map();
    write();
    Object.assign(this, { trackRevisionId, moveRangeFromNameToId, moveRangeToNameToId });
  }

  /** Text that is kept as it came names its lists by the numbers that they had. */
  static ofFile(document: CDocument): DocSaveParams {
    const { Styles: styles, Numbering: numbering, fileTheme, theme } = document;
    const params = new DocSaveParams(styles);
    params.themeOwner = document;
    params.hasNewColors = fileTheme !== null && !fileTheme.clrScheme.isIdentical(theme.themeElements.clrScheme);
    params.hasNewFonts = fileTheme !== null && !fileTheme.fontScheme.IsIdentical(theme.themeElements.fontScheme);
    params.hasKeptParts = true;
    for (const { Id, FileNumber } of Object.values(numbering.Num))
      if (FileNumber !== undefined) params.numbers.set(Id, FileNumber);
    return params;
  }

  private lastDrawing: number | null = null;
  /** The number under which a drawing is written: one that is new gets the next that none has. */
  numberOfDrawing({ docPr, graphicObjects }: ParaDrawing): number {
    if (docPr.id) return docPr.id;
    const numberOf = (one: ParaDrawing): number => (one.docPr.id && one.IsUseInDocument() ? one.docPr.id : 0);
    this.lastDrawing ??= lastOf(Array.from(graphicObjects?.drawings?.values() ?? [], numberOf));
    return ++this.lastDrawing;
  }

  private readonly comments = new Map<CCommentData, number>();

  private commentNumber(data: CCommentData): number {
    let number = this.comments.get(data);
    if (number === undefined) {
      number = this.comments.size;
      this.comments.set(data, number);
    }
    return number;
  }
  numberOfReply(reply: CCommentData): number {
    return this.commentNumber(reply);
  }
  /** The number under which a comment is written, and those of its answers. */
  commentNumbers(comment: CComment): number[] {
    const numbersOf = (data: CCommentData): number[] => [
      this.commentNumber(data),
      ...data.m_aReplies.flatMap(numbersOf),
    ];
    return numbersOf(comment.GetData());
  }

  /** The sign that refers to a new comment. */
  get commentReference(): CTextPr {
    const textPr = new CTextPr();
    textPr.RStyle = this.styles?.GetStyleIdByName('annotation reference') ?? undefined;
    return textPr;
  }

  /** The styles that were named so far. */
  readonly namedStyles = new Set<string>();

  /** The name under which a style is written. */
  fileStyleId(id: string): string {
    const style = this.styles?.Get(id);
    if (style && !this.namedStyles.has(id) && this.isOfOther(style)) style.StyleId = null;
    this.namedStyles.add(id);
    if (!style) return id;
    style.StyleId ??= this.freeStyleId(style.Name ?? id);
    return style.StyleId;
  }

  /** Two people may have brought styles along that are called alike in their files. For everybody the same one keeps that. */
  private isOfOther({ Id, Name, StyleId }: CStyle): boolean {
    const isOwner = (one: CStyle): boolean => one.StyleId === StyleId && one.Name !== Name && one.Id < Id;
    return StyleId !== null && Object.values(this.styles!.Style).some(isOwner);
  }

  /** Files of other languages have these names for other styles: "Titre" is what "Title" is called there. */
  private freeStyleId(name: string): string {
    const usual = getDefaultStyleKey(name) ?? name.replace(/\s/g, '');
    let free = usual;
    for (let number = 1; this.styles?.GetStyleByStyleId(free); number++) free = `${usual}-${number}`;
    return free;
  }

  numberOf(numId: string): number {
    let number = this.numbers.get(numId);
    if (number === undefined) {
      number = Math.max(0, ...this.numbers.values()) + 1;
      this.numbers.set(numId, number);
    }
    return number;
  }
}
