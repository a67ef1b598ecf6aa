/*
 * Holds what fields that point to a bookmark or an address were told, and writes it back as field
 * code. Setters, or a constructor, fill an instruction; ToString then builds the code from that
 * state, and getLink of the base class asks findLink for the target of a click. The base keeps the
 * first target that is not null, so name and flags have to be set before the first getLink. At the
 * end stands a function that builds the code of a cross reference straight from a bookmark name
 * and a type, with no instruction object in between.
 */
import {
  fieldtype_HYPERLINK,
  fieldtype_NOTEREF,
  fieldtype_PAGEREF,
  fieldtype_REF,
} from '../../../common/base/codes/fieldTypes.ts';
import { LinkTarget } from '../LinkTarget.ts';
import type { NumberContext } from '../numberInContext.ts';
import { codeWord, FieldInstructionBase } from './FieldInstructionBase.ts';

// Fields that lead to another place of the document, or say something of it.

const linkTo = (bookmark: string | null): LinkTarget | null => (bookmark ? new LinkTarget('', bookmark, '') : null);

/** The page that a bookmark stands on. */
export class CFieldInstructionPAGEREF extends FieldInstructionBase {
  readonly Type = fieldtype_PAGEREF;
  BookmarkName: string | null;
  isHyperlink: boolean;
  isPositionRelative: boolean;

  constructor(bookmarkName: string | null = null, isHyperlink = false, isPositionRelative = false) {
    super();
    this.BookmarkName = bookmarkName;
    this.isHyperlink = isHyperlink;
    this.isPositionRelative = isPositionRelative;
  }
  GetBookmarkName(): string | null {
    return this.BookmarkName;
  }
  IsHyperlink(): boolean {
    return this.isHyperlink;
  }
  IsPositionRelative(): boolean {
    return this.isPositionRelative;
  }
  protected override findLink(): LinkTarget | null {
    // Null while the flag is off or the name is empty. The base does not keep a null, so a flag
    // that is turned on later still gives a link.
    return this.isHyperlink ? linkTo(this.BookmarkName) : null;
  }
  ToString(): string {
    // A null or empty name is left out together with its blank. With the name "intro" and both
    // flags on, the result is " PAGEREF intro \h \p ".
    const name = this.BookmarkName ? ` ${codeWord(this.BookmarkName)}` : '';
    const switches = `${this.isHyperlink ? ' \\h' : ''}${this.isPositionRelative ? ' \\p' : ''}`;
    return ` PAGEREF${name}${switches}${this.writeFurtherSwitches()}${this.writeGeneralSwitches()} `;
  }
}

/** The text of a bookmark, or the number of the paragraph that it stands in. */
export class FieldInstructionREF extends FieldInstructionBase {
  readonly Type = fieldtype_REF;
  private bookmarkName = '';
  private delimiter: string | undefined;
  private isHyperlink = false;
  /**
   * The three number flags are independent: setting one does not clear the others. ToString writes
   * each that is on, while GetNumberContext picks one by rank.
   */
  private isNumber = false;
  private isNumberNoContext = false;
  private isNumberFullContext = false;
  private isPosition = false;
  /** The text around the reference has the words of the number: "Section". */
  isWithoutWords = false;

  SetBookmarkName(name: string): void {
    this.bookmarkName = name;
  }
  GetBookmarkName(): string {
    return this.bookmarkName;
  }
  SetDelimiter(delimiter: string): void {
    this.delimiter = delimiter;
  }
  GetDelimiter(): string | undefined {
    return this.delimiter;
  }
  SetHyperlink(isOn: boolean): void {
    this.isHyperlink = isOn;
  }
  GetHyperlink(): boolean {
    return this.isHyperlink;
  }
  protected override findLink(): LinkTarget | null {
    return this.isHyperlink ? linkTo(this.bookmarkName) : null;
  }
  SetIsNumber(isOn: boolean): void {
    this.isNumber = isOn;
  }
  SetIsNumberNoContext(isOn: boolean): void {
    this.isNumberNoContext = isOn;
  }
  SetIsNumberFullContext(isOn: boolean): void {
    this.isNumberFullContext = isOn;
  }
  SetIsPosition(isOn: boolean): void {
    this.isPosition = isOn;
  }
  GetIsPosition(): boolean {
    return this.isPosition;
  }
  /** The number of the paragraph is asked for, in one way or another. */
  HaveNumberFlag(): boolean {
    return this.isNumber || this.isNumberNoContext || this.isNumberFullContext;
  }
  /** It shows the words of the bookmark, rather than something about its place. */
  repeatsText(): boolean {
    // Hyperlink, delimiter and isWithoutWords do not count here: they leave a plain reference a
    // plain reference.
    return !this.HaveNumberFlag() && !this.isPosition;
  }

  /** How much of the levels above the number tells. */
  GetNumberContext(): NumberContext {
    // Full context wins over no context when both are set. 'relative' is also the answer when no
    // number flag is on, so HaveNumberFlag has to be asked first.
    if (this.isNumberFullContext) return 'full';
    return this.isNumberNoContext ? 'own' : 'relative';
  }

  /** The text of the bookmark may hold blanks that the reader must not take for the end of its name. */
  ToString(): string {
    // The order of the rows is the order of the switches in the code. For the bookmark "Sales 2"
    // with hyperlink and number on, ToString gives " REF "Sales 2" \h \r ", the name in quotes
    // because of its blank.
    const flags = [
      [this.isHyperlink, 'h'],
      [this.isNumberNoContext, 'n'],
      [this.isNumberFullContext, 'w'],
      [this.isNumber, 'r'],
      [this.isPosition, 'p'],
      [this.isWithoutWords, 't'],
    ] as const;
    const switches = flags.map(([isOn, letter]) => (isOn ? ` \\${letter}` : '')).join('');
    // An empty delimiter counts as none, since a \d without a word behind it would take what
    // follows as its argument.
    const delimiter = this.delimiter ? ` \\d ${codeWord(this.delimiter)}` : '';
    const further = `${delimiter}${this.writeFurtherSwitches()}${this.writeGeneralSwitches()}`;
    return ` REF ${codeWord(this.bookmarkName)}${switches}${further} `;
  }
}

/** The number of the note that a bookmark holds. */
export class CFieldInstructionNOTEREF extends FieldInstructionBase {
  readonly Type = fieldtype_NOTEREF;
  BookmarkName: string | null = null;
  GeneralSwitches: readonly string[] = [];
  Hyperlink = false;
  Formatting = false;
  Position = false;

  SetBookmarkName(name: string): void {
    this.BookmarkName = name;
  }
  GetBookmarkName(): string | null {
    return this.BookmarkName;
  }
  SetGeneralSwitches(words: readonly string[]): void {
    // The words are kept twice: this list is what ToString writes, while the base reads its own
    // for the number format and the letter case. Calls add up: "Arabic" and then "MERGEFORMAT"
    // leave both in force.
    this.GeneralSwitches = [...this.GeneralSwitches, ...words];
    this.addGeneralSwitches(words);
  }
  SetHyperlink(isOn: boolean): void {
    this.Hyperlink = isOn;
  }
  GetHyperlink(): boolean {
    return this.Hyperlink;
  }
  protected override findLink(): LinkTarget | null {
    return this.Hyperlink ? linkTo(this.BookmarkName) : null;
  }
  SetIsFormatting(isOn: boolean): void {
    this.Formatting = isOn;
  }
  IsFormatting(): boolean {
    return this.Formatting;
  }
  SetIsPosition(isOn: boolean): void {
    this.Position = isOn;
  }
  IsPosition(): boolean {
    return this.Position;
  }

  /** Where a click leads: to the top of the document when the bookmark is gone. */
  GetAnchor(): string {
    const name = this.BookmarkName ?? '';
    const bookmarks = this.ComplexField?.LogicDocument?.GetBookmarksManager?.();
    // The name is replaced only if a bookmark manager can be reached and does not find it. Without
    // a field or a manager it is returned unchecked.
    return bookmarks && !bookmarks.GetBookmarkByName(name) ? '_top' : name;
  }

  ToString(): string {
    const general = this.GeneralSwitches.map((word) => ` \\* ${word}`).join('');
    const flags = `${this.Hyperlink ? ' \\h' : ''}${this.Position ? ' \\p' : ''}${this.Formatting ? ' \\f' : ''}`;
    return ` NOTEREF ${this.BookmarkName ?? ''}${general}${flags}`;
  }
}

export class CFieldInstructionHYPERLINK extends FieldInstructionBase {
  readonly Type = fieldtype_HYPERLINK;
  Link = '';
  ToolTip = '';
  BookmarkName = '';

  SetLink(link: string): void {
    this.Link = link;
  }
  GetLink(): string {
    return this.Link;
  }
  SetToolTip(text: string): void {
    this.ToolTip = text;
  }
  GetToolTip(): string {
    // Empty texts fall through, so a link without a tip shows its address, and one without an
    // address its bookmark. findLink passes on the bare ToolTip instead.
    return this.ToolTip || this.Link || this.BookmarkName;
  }
  SetBookmarkName(name: string): void {
    this.BookmarkName = name;
  }
  GetBookmarkName(): string {
    return this.BookmarkName;
  }
  GetAnchor(): string {
    return this.BookmarkName;
  }
  GetValue(): string {
    return this.Link;
  }
  protected override findLink(): LinkTarget | null {
    const { Link, BookmarkName, ToolTip } = this;
    // No flag is needed here: an address or a bookmark alone is enough for a target.
    return Link || BookmarkName ? new LinkTarget(Link, BookmarkName, ToolTip) : null;
  }
  ToString(): string {
    // An empty text drops its switch too. With only the bookmark "intro" set, the code is "
    // HYPERLINK \l "intro" ". Quotes inside a text are escaped, as they would end it early.
    const quoted = (name: string, text: string): string => (text ? ` ${name}"${text.replaceAll('"', '\\"')}"` : '');
    return ` HYPERLINK${quoted('', this.Link)}${quoted('\\l ', this.BookmarkName)}${quoted('\\o ', this.ToolTip)} `;
  }
}

/** What a cross reference says of its target. */
export const c_oKweDocumentRefenceToType = {
  Text: 0,
  PageNum: 1,
  ParaNum: 2,
  ParaNumNoContext: 3,
  ParaNumFullContex: 4,
  AboveBelow: 5,
  OnlyLabelAndNumber: 6,
  OnlyCaptionText: 7,
  NoteNumber: 8,
  NoteNumberFormatted: 9,
} as const;

/** The field code of a cross reference; none without a bookmark that it could lead to. */
export function getRefInstruction(
  bookmarkName: string | null | undefined,
  type: number,
  isHyperlink: boolean,
  isAboveBelow: boolean,
  separator?: string | null,
): string | null {
  // Null means that there is nothing to refer to; the note types below give an empty string
  // instead, so callers can tell the two apart.
  if (typeof bookmarkName !== 'string' || !bookmarkName) return null;
  const To = c_oKweDocumentRefenceToType;
  // AboveBelow writes \p itself further down; adding it here as well would put the switch in
  // twice.
  const position = isAboveBelow && type !== To.AboveBelow ? ' \\p' : '';
  // Each part brings its own leading blank. PageNum for "intro" with hyperlink and position gives
  // " PAGEREF intro \h \p".
  const suffix = `${isHyperlink ? ' \\h' : ''}${position}${separator ? ` \\d ${separator}` : ''}`;
  switch (type) {
    case To.PageNum:
      return ` PAGEREF ${bookmarkName}${suffix}`;
    case To.ParaNum:
      return ` REF ${bookmarkName} \\r ${suffix}`;
    case To.ParaNumNoContext:
      return ` REF ${bookmarkName} \\n ${suffix}`;
    case To.ParaNumFullContex:
      return ` REF ${bookmarkName} \\w ${suffix}`;
    case To.AboveBelow:
      return ` REF ${bookmarkName} \\p ${suffix}`;
    case To.NoteNumber:
    case To.NoteNumberFormatted:
      return '';
    // Text, OnlyLabelAndNumber, OnlyCaptionText and unknown types end here: the code is the same
    // for them, so what they show depends on what the bookmark encloses.
    default:
      return ` REF ${bookmarkName} ${suffix}`;
  }
}
