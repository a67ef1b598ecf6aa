/*
 * Reads the first block of a document: whether it can be read at all, which stream holds the
 * tables, how long each text is and where a table lies. The two functions take the raw block, so
 * they can be asked before a FileInformation exists. The constructor checks size and encryption
 * before it reads the lengths, and find then looks up places by the numbers in Table.
 */
import { DamagedFileError, EncryptedFileError } from '../package/SourcePackage.ts';
import type { Bytes } from './Bytes.ts';

/** The tables of a file, by their places in the list at the end of its first block. */
export const Table = {
  Styles: 1,
  FootnoteMarks: 2,
  FootnoteTexts: 3,
  CommentMarks: 4,
  CommentTexts: 5,
  Sections: 6,
  HeaderTexts: 11,
  CharacterPages: 12,
  ParagraphPages: 13,
  Fonts: 15,
  Fields: 16,
  HeaderFields: 17,
  FootnoteFields: 18,
  CommentFields: 19,
  BookmarkNames: 21,
  BookmarkStarts: 22,
  BookmarkEnds: 23,
  Settings: 31,
  Belongings: 32,
  Pieces: 33,
  CommentAuthors: 36,
  CommentRanges: 37,
  Anchors: 40,
  HeaderAnchors: 41,
  CommentStarts: 42,
  CommentEnds: 43,
  EndnoteMarks: 46,
  EndnoteTexts: 47,
  EndnoteFields: 48,
  Drawings: 50,
  ReviewAuthors: 51,
  BoxTexts: 56,
  BoxFields: 57,
  HeaderBoxTexts: 58,
  HeaderBoxFields: 59,
  Variables: 60,
  Lists: 73,
  ListUses: 74,
  BoxBreaks: 75,
  HeaderBoxBreaks: 76,
  CommentDates: 112,
  PermissionNames: 141,
  PermissionStarts: 142,
  PermissionEnds: 143,
  PermittedPeople: 144,
} as const;

const signature = 0xa5ec;
const firstEdition = 0xc0;
const isEncrypted = 0x100;
const usesSecondTable = 0x200;
/**
 * The list of tables starts here. The two bytes before it hold the number of its entries, which
 * are eight bytes long.
 */
const listAt = 154;

/** The lengths of the texts that follow one another in a file. */
export interface TextLengths {
  readonly main: number;
  readonly footnotes: number;
  readonly headers: number;
  readonly macros: number;
  readonly comments: number;
  readonly endnotes: number;
  readonly boxes: number;
  readonly headerBoxes: number;
}

/**
 * Either sign is enough: another signature, or the right one with a lower edition number.
 */
export const isOlderEdition = (main: Bytes): boolean => main.u16(0) !== signature || main.u16(2) < firstEdition;

export function refuseEncrypted(main: Bytes): void {
  if (main.u16(10) & isEncrypted) throw new EncryptedFileError('the document is protected by a password');
}

/** The first block of a file: where everything else is. */
export class FileInformation {
  readonly tableStream: string;
  readonly lengths: TextLengths;
  private readonly main: Bytes;

  constructor(main: Bytes) {
    if (main.length < listAt) throw new DamagedFileError('the document ends within its first block');
    refuseEncrypted(main);
    this.main = main;
    this.tableStream = main.u16(10) & usesSecondTable ? '1Table' : '0Table';
    // A negative length counts as none. The numbers are four bytes wide from place 76 on, so index
    // 2 is read at 84.
    const length = (index: number): number => Math.max(main.i32(76 + index * 4), 0);
    this.lengths = {
      main: length(0),
      footnotes: length(1),
      headers: length(2),
      macros: length(3),
      comments: length(4),
      endnotes: length(5),
      boxes: length(6),
      headerBoxes: length(7),
    };
  }

  find(table: number): { at: number; length: number } {
    // A table beyond the entries that this file has is given as empty, so callers need only look
    // at the length. Otherwise table 33 has its place at 154 + 33 * 8 = 418 and its length at 422.
    if (table >= this.main.u16(listAt - 2)) return { at: 0, length: 0 };
    const entry = listAt + table * 8;
    return { at: this.main.u32(entry), length: this.main.u32(entry + 4) };
  }
}
