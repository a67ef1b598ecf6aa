/*
 * Turns the text of a field code into an instruction object that holds its arguments and switches.
 * Reading is one pass over shared state: a word reader moves a position along the line and leaves
 * each word in a buffer, and all other steps build on that. The first word selects a reader from a
 * table at the end, which creates the instruction, stores it as the result and fills it from the
 * words that follow. Since line, position, buffer and result belong to the parser, one instance
 * can read only one line at a time. A second way in splits a line into words and switches and
 * fills a simple field without creating an instruction.
 */
import * as types from '../../common/base/codes/fieldTypes.ts';
import { NumFormatType, oNumFormatCache } from '../../common/numbers/index.ts';
import { CFieldInstructionFORMULA } from './instructions/CFieldInstructionFORMULA.ts';
import { CFieldInstructionSEQ } from './instructions/CFieldInstructionSEQ.ts';
import { CFieldInstructionSTYLEREF } from './instructions/CFieldInstructionSTYLEREF.ts';
import { CFieldInstructionTOC } from './instructions/CFieldInstructionTOC.ts';
import type { FieldInstructionBase } from './instructions/FieldInstructionBase.ts';
import * as plain from './instructions/plainInstructions.ts';
import {
  CFieldInstructionHYPERLINK,
  CFieldInstructionNOTEREF,
  CFieldInstructionPAGEREF,
  FieldInstructionREF,
} from './instructions/referenceInstructions.ts';

/**
 * Only these part words. Any other letter, a carriage return or a non-breaking space too, becomes
 * part of the word it stands in.
 */
const blanks = [' ', '\t', '\n'];
/** Programs that curl quotes while people type do so in field codes, too. */
const curledQuotes = ['“', '”', '„'];

/** Two names beside each other are no longer one: that may be another name. */
const areNames = (before: string, next: string): boolean =>
  /[\p{L}_][\p{L}\p{M}\d_]*$/u.test(before) && /^\p{L}/u.test(next);

/** A switch of any field: its number or its date has the look of the word behind it. */
const isPicture = (letter: string): boolean => letter === '#' || letter === '@';

/** A field that is filled from its instruction line. */
interface SimpleField {
  FieldType: number;
  Arguments: string[];
  /**
   * One string for each switch with its backslash and words, such as `\* Upper`. Instructions hold
   * theirs as arrays without the backslash.
   */
  Switches: string[];
}

/** The kinds that stand in a field with arguments and switches of its own. */
const simpleKinds: readonly number[] = [
  types.fieldtype_MERGEFIELD,
  types.fieldtype_PAGENUM,
  types.fieldtype_PAGECOUNT,
  types.fieldtype_FORMTEXT,
  types.fieldtype_SEQ,
  types.fieldtype_STYLEREF,
];

/** Understands field codes. Every line gives an instruction: what nobody knows is the name of a bookmark. */
export class CFieldInstructionParser {
  Line = '';
  /**
   * Index of the next letter to read. Behind a plain word it is that of the blank that ended it,
   * behind a quoted one that of the letter after the closing quote. A quote that nobody closes
   * leaves it one past the end of the line, which the next read takes as the end.
   */
  Pos = 0;
  /**
   * The word read last, without its quotes. Each read overwrites it, so whoever needs its letter
   * or its rest must take them before reading on.
   */
  Buffer = '';
  /** The word in hand began with a quote: whatever its first letter is, it is no switch. */
  private isQuoted = false;
  /**
   * Set by the reader of a kind, in most of them before any switch is read, because general
   * switches are added to it on the way.
   */
  Result: FieldInstructionBase | null = null;

  /**
   * Starts afresh each time, so that a parser may be used for many lines one after another. The
   * result can be returned as not null because each way through the parsing stores an instruction,
   * even for an empty line.
   */
  GetInstructionClass(line: string): FieldInstructionBase {
    this.Line = line;
    this.Pos = 0;
    this.Buffer = '';
    this.Result = null;
    this.private_Parse();
    return this.Result!;
  }

  /**
   * For a kind outside the list only the type is set, to unknown; arguments and switches stay as
   * they were. Otherwise `MERGEFIELD Name \* Upper` gives the arguments `Name` and the one switch
   * `\* Upper`. Quotes are gone by then, and the letter of a switch is a small one.
   */
  InitParaFieldArguments(type: number, line: string, field: SimpleField): void {
    if (!simpleKinds.includes(type)) {
      field.FieldType = types.fieldtype_UNKNOWN;
      return;
    }
    const { words, switches } = this.readWords(line);
    field.FieldType = type;
    field.Arguments = words;
    field.Switches = switches.map(([name, ...values]) => [`\\${name}`, ...values].join(' '));
  }

  /** What stands behind the kind of a field: its words, and the letter of each switch with the words behind it. */
  readWords(line: string): { words: string[]; switches: string[][] } {
    this.Line = line;
    this.Pos = 0;
    // Drops the kind itself, the first word of the line.
    this.private_ReadNext();
    // The order counts: the arguments end where the first switch begins, and the switches are read
    // from there on.
    return { words: this.private_ReadArguments(), switches: this.readSwitches() };
  }

  // Words

  /** Reads a word. Quotes hold blanks together; a quote behind a backslash stands for itself. */
  private_ReadNext(): boolean {
    const { Line: line } = this;
    // A straight quote at the very start has nothing before it and so counts as a quote.
    const isQuote = (at: number): boolean => line[at] === '"' && line[at - 1] !== '\\';
    const isCurled = (at: number): boolean => curledQuotes.includes(line[at]!);
    this.Buffer = '';
    this.isQuoted = false;
    let hasBegun = false;
    for (; this.Pos < line.length; this.Pos++) {
      const letter = line[this.Pos]!;
      if (blanks.includes(letter)) {
        if (hasBegun) return true;
        continue;
      }
      if (isQuote(this.Pos) || isCurled(this.Pos)) {
        // A quote ends with its own sort: a straight one with a straight one, a curled one with
        // any of the curled ones, since languages pair them differently. The other sort is an
        // ordinary letter in between.
        const isEnd = isCurled(this.Pos) ? isCurled : isQuote;
        this.isQuoted = !hasBegun;
        for (this.Pos++; this.Pos < line.length && !isEnd(this.Pos); this.Pos++) {
          // The backslash has been added already and is taken back here: `"a \"b\" c"` becomes `a
          // "b" c`.
          if (line[this.Pos] === '"' && !isQuote(this.Pos)) this.Buffer = this.Buffer.slice(0, -1);
          this.Buffer += line[this.Pos]!;
        }
        this.Pos++;
        // An empty pair of quotes is a word too. Callers therefore have to go by the answer and
        // not by whether the buffer is empty.
        return true;
      }
      this.Buffer += letter;
      hasBegun = true;
    }
    return hasBegun;
  }

  private_IsSwitch(): boolean {
    return !this.isQuoted && this.Buffer.startsWith('\\');
  }
  private_GetSwitchLetter(): string {
    // A backslash that stands alone has the empty string for its letter, which matches no switch.
    return this.Buffer[1]?.toLowerCase() ?? '';
  }

  /** The words up to the next switch, which is left for the next one who reads. */
  private_ReadArguments(): string[] {
    const words: string[] = [];
    // The position before the word in hand. Going back to it lets the next read meet the same
    // switch again.
    let { Pos: before } = this;
    while (this.private_ReadNext()) {
      if (this.private_IsSwitch()) {
        this.Pos = before;
        break;
      }
      words.push(this.Buffer);
      before = this.Pos;
    }
    return words;
  }

  /** The words of the switch in hand. The first one may touch its letter, as in \@"d.M.yyyy". */
  private readSwitchWords(): string[] {
    // Must be taken first, since reading the arguments overwrites the buffer. For `\@"d.M.yyyy"`
    // it is `d.M.yyyy`; for `\@ "d.M.yyyy"` it is empty and the date form comes as the first of
    // the words.
    const touching = this.Buffer.slice(2);
    const words = this.private_ReadArguments();
    return touching ? [touching, ...words] : words;
  }

  private_ReadGeneralFormatSwitch(): void {
    // Needs the result to be set: the words go straight into it.
    this.Result!.addGeneralSwitches(this.readSwitchWords());
  }

  /** All further switches with their arguments. */
  private readSwitches(): string[][] {
    const switches: string[][] = [];
    while (this.private_ReadNext())
      if (this.private_IsSwitch()) switches.push([this.private_GetSwitchLetter(), ...this.readSwitchWords()]);
    return switches;
  }

  // Kinds

  private_Parse(): void {
    if (!this.private_ReadNext()) {
      // An empty line, or one of blanks, becomes a reference with an empty name.
      this.private_ReadREF('');
      return;
    }
    const first = this.Buffer;
    // The table has its keys in capitals, so `page` and `Page` find the same reader.
    const read = Object.hasOwn(readers, first.toUpperCase()) ? readers[first.toUpperCase()] : undefined;
    if (read) read(this);
    else if (first.startsWith('=')) this.private_ReadFORMULA();
    else this.private_ReadREF();
  }

  /** The argument words of the instruction itself; its switches go to the reader of its kind. */
  private readKind<T extends FieldInstructionBase>(
    instruction: T,
    takeArguments: (words: string[]) => void,
    takeSwitch: (letter: string, words: string[]) => void,
  ): void {
    // Reads in a fixed order, arguments first, then switches. Those for numbers and dates, `#` and
    // `@`, are stored here for every kind that comes this way, so that `takeSwitch` never gets
    // them.
    this.Result = instruction;
    takeArguments(this.private_ReadArguments());
    for (const [letter, ...words] of this.readSwitches())
      if (isPicture(letter!)) instruction.Switches.push([letter!, ...words]);
      else takeSwitch(letter!, words);
  }

  /**
   * For kinds without rules of their own. All arguments are kept, and so is each switch, whatever
   * its letter; only the words behind `\*` are added as general ones.
   */
  readPlain(instruction: plain.PlainInstruction): void {
    this.readKind(
      instruction,
      (words) => {
        instruction.Arguments = words;
      },
      (letter, words) => {
        if (letter === '*') instruction.addGeneralSwitches(words);
        else instruction.Switches.push([letter, ...words]);
      },
    );
  }

  /** The formula goes on in all words outside switches. */
  private_ReadFORMULA(): void {
    const instruction = new CFieldInstructionFORMULA();
    this.Result = instruction;
    // The first word may hold more than the sign: `=sum(a1) + b2 \# "0.00"` begins with `sum(a1)`
    // and ends up as `SUM(A1)+B2` with the format `0.00`.
    let formula = this.Buffer.slice(1);
    let format: string | null = null;
    let isAfterSwitch = false;
    let isNumeric = false;
    while (this.private_ReadNext()) {
      if (this.private_IsSwitch()) {
        isAfterSwitch = true;
        if (this.Buffer[1] === '#') {
          // With nothing touching the sign, the format is the next word, which the flag waits for.
          // In `\#"0.00"` it is in the buffer already, behind the first two letters.
          isNumeric = this.Buffer.length === 2;
          if (!isNumeric) format = this.Buffer.slice(2);
        } else this.private_ReadGeneralFormatSwitch();
        continue;
      }
      // Blanks between words are dropped, except between two names, which would otherwise run
      // together: `a b` keeps its blank, `2 + 3` becomes `2+3`.
      if (!isAfterSwitch) formula += areNames(formula, this.Buffer) ? ` ${this.Buffer}` : this.Buffer;
      else if (isNumeric) format = this.Buffer;
      // A switch claims one word at most; the words after that belong to the formula again.
      isAfterSwitch = false;
      isNumeric = false;
    }
    if (format !== null) instruction.SetFormat(oNumFormatCache.get(format, NumFormatType.WordFieldNumeric), format);
    // Only the formula is put in capitals. The format keeps its letters as they were written.
    instruction.SetFormula(formula.toUpperCase());
  }

  /** Only a name before all switches counts. */
  private_ReadPAGEREF(): void {
    let name: string | null = null;
    let hasSwitch = false;
    let isHyperlink = false;
    let isRelative = false;
    // Gathered first, because the instruction takes the name and both flags when it is created and
    // so can only come into being after the loop.
    const general: string[] = [];
    const pictures: string[][] = [];
    while (this.private_ReadNext()) {
      if (this.private_IsSwitch()) {
        hasSwitch = true;
        if (this.Buffer[1] === 'p') isRelative = true;
        else if (this.Buffer[1] === 'h') isHyperlink = true;
        else if (this.Buffer[1] === '*') general.push(...this.readSwitchWords());
        else if (isPicture(this.private_GetSwitchLetter()))
          pictures.push([this.private_GetSwitchLetter(), ...this.readSwitchWords()]);
      } else if (!hasSwitch) name ??= this.Buffer;
    }
    this.Result = new CFieldInstructionPAGEREF(name, isHyperlink, isRelative);
    this.Result.addGeneralSwitches(general);
    this.Result.Switches = pictures;
  }

  private_ReadREF(bookmarkName?: string): void {
    const instruction = new FieldInstructionREF();
    this.Result = instruction;
    // A name that is passed in, even an empty one, is used as it is and no argument is read.
    // Otherwise the first argument is the name and further ones are dropped.
    instruction.SetBookmarkName(bookmarkName ?? this.private_ReadArguments()[0] ?? '');
    while (this.private_ReadNext()) {
      if (!this.private_IsSwitch()) {
        // Words get here only from behind a switch that takes none. The first of them becomes the
        // name if there is none yet, as in `REF \h Chapter1`.
        if (!instruction.GetBookmarkName()) instruction.SetBookmarkName(this.Buffer);
        continue;
      }
      const letter = this.private_GetSwitchLetter();
      if (letter === '*') instruction.addGeneralSwitches(this.readSwitchWords());
      else if (letter === 'd') {
        // Reads all words up to the next switch but uses only the first, so the others cannot be
        // taken for a bookmark name.
        const [delimiter] = this.readSwitchWords();
        if (delimiter) instruction.SetDelimiter(delimiter);
      } else if (letter === 'h') instruction.SetHyperlink(true);
      else if (letter === 'n') instruction.SetIsNumberNoContext(true);
      else if (letter === 'w') instruction.SetIsNumberFullContext(true);
      else if (letter === 'r') instruction.SetIsNumber(true);
      else if (letter === 'p') instruction.SetIsPosition(true);
      else if (letter === 't') instruction.isWithoutWords = true;
      else if (isPicture(letter)) instruction.Switches.push([letter, ...this.readSwitchWords()]);
    }
  }

  private_ReadNOTEREF(): void {
    const instruction = new CFieldInstructionNOTEREF();
    this.readKind(
      instruction,
      ([name]) => {
        if (name !== undefined) instruction.SetBookmarkName(name);
      },
      (letter, words) => {
        if (letter === '*') instruction.SetGeneralSwitches(words);
        else if (letter === 'h') instruction.SetHyperlink(true);
        else if (letter === 'f') instruction.SetIsFormatting(true);
        else if (letter === 'p') instruction.SetIsPosition(true);
      },
    );
  }

  private_ReadHYPERLINK(): void {
    const instruction = new CFieldInstructionHYPERLINK();
    this.readKind(
      instruction,
      ([link]) => {
        if (link !== undefined) instruction.SetLink(link);
      },
      (letter, [word]) => {
        // Both switches need a word; without one they change nothing. `HYPERLINK \l "Part 2"` sets
        // no link, only the bookmark name `Part 2`.
        if (word === undefined) return;
        if (letter === 'o') instruction.SetToolTip(word);
        else if (letter === 'l') instruction.SetBookmarkName(word);
      },
    );
  }

  private_ParseSEQ(): void {
    const instruction = new CFieldInstructionSEQ();
    this.readKind(
      instruction,
      ([id]) => {
        if (id !== undefined) instruction.SetId(id);
      },
      (letter, words) => {
        if (letter === '*') instruction.SetGeneralSwitches(words);
        else if (letter === 'c') instruction.SetC(true);
        else if (letter === 'h') instruction.SetH(true);
        else if (letter === 'n') instruction.SetN(true);
        else if (letter === 'r' && words[0] !== undefined) instruction.SetR(words[0]);
        else if (letter === 's' && words[0] !== undefined) instruction.SetS(words[0]);
      },
    );
  }

  private_ParseSTYLEREF(): void {
    const instruction = new CFieldInstructionSTYLEREF();
    const flags: Readonly<Record<string, () => void>> = {
      l: () => instruction.SetL(true),
      n: () => instruction.SetN(true),
      p: () => instruction.SetP(true),
      r: () => instruction.SetR(true),
      t: () => instruction.SetT(true),
      w: () => instruction.SetW(true),
      s: () => instruction.SetS(true),
    };
    this.readKind(
      instruction,
      ([target]) => {
        if (target === undefined) return;
        // One digit from 1 to 9 is an outline level, in quotes as well. Anything else, `10` or `0`
        // too, is the name of a style.
        if (/^[1-9]$/.test(target)) instruction.SetOutlineLvl(Number(target));
        else instruction.SetStyleName(target);
      },
      (letter, words) => {
        if (letter === '*') instruction.SetGeneralSwitches(words);
        else if (Object.hasOwn(flags, letter)) flags[letter]!();
      },
    );
  }

  private_ReadTOC(): void {
    const instruction = new CFieldInstructionTOC();
    const range = (word: string | undefined): [number, number] | null => {
      // The word must be a full range: `1-3` or `1 - 3` in quotes gives 1 and 3. A single number
      // or a missing word gives null, and the switch falls back on its own default.
      const numbers = /^\s*(\d+)\s*-\s*(\d+)\s*$/.exec(word ?? '');
      return numbers ? [Number(numbers[1]), Number(numbers[2])] : null;
    };
    const flags: Readonly<Record<string, (word: string | undefined) => void>> = {
      w: () => instruction.SetPreserveTabs(true),
      x: () => instruction.SetRemoveBreaks(false),
      h: () => instruction.SetHyperlinks(true),
      u: () => {
        instruction.UseOutlineLevels = true;
      },
      p: (word) => instruction.SetSeparator(word ?? ''),
      // Without a readable range it covers levels 1 to 9.
      o: (word) => instruction.SetHeadingRange(...(range(word) ?? [1, 9])),
      t: (word) => instruction.SetStylesArrayRaw(word ?? ''),
      // Without a readable range both ends are -1, which no range in the text can give, as it has
      // digits only.
      n: (word) => instruction.SetPageRefSkippedLvls(true, ...(range(word) ?? [-1, -1])),
      c: (word) => instruction.SetCaption(word),
      a: (word) => instruction.SetCaptionOnlyText(word),
      b: (word) => {
        instruction.Bookmark = word;
      },
    };
    this.readKind(
      instruction,
      () => {},
      (letter, words) => {
        // Only the first word reaches a flag. Switches that have no entry are kept with all their
        // words.
        if (letter === '*') instruction.addGeneralSwitches(words);
        else if (Object.hasOwn(flags, letter)) flags[letter]!(words[0]);
        else instruction.Switches.push([letter, ...words]);
      },
    );
  }

  private_ReadPAGE(): void {
    this.readPlain(new plain.CFieldInstructionPAGE());
  }
  private_ReadNUMPAGES(): void {
    this.readPlain(new plain.CFieldInstructionNUMPAGES());
  }
  private_ReadASK(): void {
    this.readPlain(new plain.CFieldInstructionASK());
  }
  private_ReadTIME(): void {
    this.readPlain(new plain.CFieldInstructionTIME());
  }
  private_ReadDATE(): void {
    this.readPlain(new plain.CFieldInstructionDATE());
  }
  private_ReadADDIN(): void {
    this.readPlain(new plain.CFieldInstructionADDIN());
  }
  private_ReadMERGEFIELD(): void {
    this.readPlain(new plain.CFieldInstructionMERGEFIELD());
  }
  private_ReadFORMTEXT(): void {
    this.readPlain(new plain.CFieldInstructionFORMTEXT());
  }
  private_ReadFORMCHECKBOX(): void {
    this.readPlain(new plain.CFieldInstructionFORMCHECKBOX());
  }
}

/**
 * Keys must be in capitals, as the first word is looked up that way. The functions call methods of
 * the parser from outside its class, so those cannot be declared private. The kinds added at the
 * end share one instruction class and hand it their own word to tell them apart.
 */
const readers: Readonly<Record<string, (parser: CFieldInstructionParser) => void>> = {
  PAGE: (parser) => parser.private_ReadPAGE(),
  PAGEREF: (parser) => parser.private_ReadPAGEREF(),
  TOC: (parser) => parser.private_ReadTOC(),
  ASK: (parser) => parser.private_ReadASK(),
  REF: (parser) => parser.private_ReadREF(),
  NOTEREF: (parser) => parser.private_ReadNOTEREF(),
  NUMPAGES: (parser) => parser.private_ReadNUMPAGES(),
  SECTIONPAGES: (parser) => parser.readPlain(new plain.CFieldInstructionSECTIONPAGES()),
  SECTION: (parser) => parser.readPlain(new plain.CFieldInstructionSECTION()),
  ADDRESSBLOCK: (parser) => parser.readPlain(new plain.CFieldInstructionADDRESSBLOCK()),
  GREETINGLINE: (parser) => parser.readPlain(new plain.CFieldInstructionGREETINGLINE()),
  HYPERLINK: (parser) => parser.private_ReadHYPERLINK(),
  SEQ: (parser) => parser.private_ParseSEQ(),
  STYLEREF: (parser) => parser.private_ParseSTYLEREF(),
  TIME: (parser) => parser.private_ReadTIME(),
  DATE: (parser) => parser.private_ReadDATE(),
  ADDIN: (parser) => parser.private_ReadADDIN(),
  MERGEFIELD: (parser) => parser.private_ReadMERGEFIELD(),
  FORMTEXT: (parser) => parser.private_ReadFORMTEXT(),
  FORMCHECKBOX: (parser) => parser.private_ReadFORMCHECKBOX(),
  ...Object.fromEntries(
    ['DOCPROPERTY', 'TITLE', 'SUBJECT', 'AUTHOR', 'KEYWORDS', 'COMMENTS', 'LASTSAVEDBY'].map((word) => [
      word,
      (parser: CFieldInstructionParser): void => parser.readPlain(new plain.CFieldInstructionDOCPROPERTY(word)),
    ]),
  ),
};
