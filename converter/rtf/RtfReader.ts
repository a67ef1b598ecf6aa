import { joinBytes } from '#pravik/common/base/joinBytes.ts';
import { type PartType, Types } from '#pravik/common/xml/package/partTypes.ts';
import type { TargetLinks } from '../binary/state.ts';
import { joinAnswers } from '../docx/comments.ts';
import { isSymbolFont } from '../docx/symbolField.ts';
import { decoderFor } from '../package/codePages.ts';
import { FoundPictures } from '../package/foreignFile.ts';
import { isOfOpenFormats } from '../package/isOfOpenFormats.ts';
import { DamagedFileError } from '../package/SourcePackage.ts';
import { type PartLinks, TargetPackage } from '../package/TargetPackage.ts';
import { type XmlElement, xml } from '../xml/XmlElement.ts';
import { AboutFile } from './AboutFile.ts';
import type { EmbeddedData } from './EmbeddedData.ts';
import { FieldReader } from './FieldReader.ts';
import { HeadTables } from './HeadTables.ts';
import { LookReader } from './LookReader.ts';
import { LookWriter } from './LookWriter.ts';
import { numberingPart } from './lists.ts';
import { MarkReader } from './MarkReader.ts';
import { Formula } from './math.ts';
import { mendGroups } from './mendGroups.ts';
import { NoteReader } from './NoteReader.ts';
import { ObjectReader } from './ObjectReader.ts';
import { OlderLists } from './OlderLists.ts';
import { PictureReader } from './PictureReader.ts';
import { settingElements, stylesPart } from './parts.ts';
import { isPlaced } from './properties.ts';
import { isDeleted, Review } from './Review.ts';
import { RowReader } from './RowReader.ts';
import { SectionReader } from './SectionReader.ts';
import { ShapeReader } from './ShapeReader.ts';
import { type Formatting, type State, signsOf, startState } from './state.ts';
import { type RowDefinition, TableWriter } from './TableWriter.ts';
import { TextFlow } from './TextFlow.ts';
import { readTokens } from './tokens.ts';
import { documentWords, hidden, letters, olderSets, placedLeaders, separators, usualWords } from './words.ts';

/** From which side of pictures the text behind a break keeps away. */
const clears = ['none', 'left', 'right', 'all'];

/** Tabs that lead to a place of the line, whatever stops there are: between the margins or the indents. */
const placedTab = /^p(mar|ind)tabq([lcr])$/;
const tabAlignments: Readonly<Record<string, string>> = { l: 'left', c: 'center', r: 'right' };

const mostDepth = 500;
/** Tables within tables that go deeper than any page stand in the last of them. */
const mostTables = 30;

/** Groups without a line of text. */
const dataNames = new Set(['generator', 'themedata', 'datastore', 'colorschememapping', 'passwordhash']);

/** Reads a file into the parts of a package. */
export class RtfReader {
  state: State = startState();
  private readonly outer: { state: State; ends: (() => void)[]; isFirst: boolean }[] = [];
  readonly pictures: FoundPictures;
  private readonly target: TargetPackage;
  private readonly links: PartLinks;
  private readonly body = xml('w:body');
  flow: TextFlow;
  readonly document: Record<string, number> = {};
  private readonly tables = new HeadTables(this);
  private readonly review = new Review();
  private readonly looks = new LookReader(this);
  private readonly writtenLooks = new LookWriter(this.tables, this.review);
  private readonly writtenTables = new TableWriter(this.tables, this.review);
  private readonly about = new AboutFile(this);
  private readonly sections: SectionReader;
  private readonly notes: NoteReader;
  private readonly shownPictures = new PictureReader(this);
  private readonly objects = new ObjectReader(this);
  private readonly fields = new FieldReader(this);
  private readonly shapes = new ShapeReader(this);
  private readonly rows = new RowReader(this);
  private letters: Uint8Array[] = [];
  private text = '';
  private textLook: Formatting = {};
  private toSkip = 0;
  private isStarred = false;
  /** Nothing stands in the present group yet. */
  private isNewGroup = false;
  private hasLostPicture = false;
  /** Letters came for some text: that of a header, a note or a box, if not of the document. */
  private hasLetters = false;
  /** Lines end in groups that are passed over. */
  private hasHiddenText = false;
  /** How deep the last group lies that holds plain letters: a line in it is text, and the group lacks its end. */
  private dataDepth = -1;
  private drawings = 0;
  private placedLeader = 'none';
  private readonly marks: MarkReader;
  private readonly olderLists = new OlderLists(this, this.tables);
  private formula: Formula | null = null;
  /** The letters of a group that are no text of the document. */
  private aside = '';
  /** What the letters are for that a file has twice. */
  private doubled = 'body';
  private readonly log: (line: string) => void;

  constructor(log: (line: string) => void) {
    this.log = log;
    this.pictures = new FoundPictures(log);
    this.target = new TargetPackage('/word', this.pictures.source, log);
    const main = Types.mainDocument.filename;
    this.target.linksOf('/').relate(Types.mainDocument.relationType, main);
    this.links = this.target.linksOf(main);
    this.flow = new TextFlow(this.links, this.writtenTables, () => this.row, this.body);
    this.sections = new SectionReader(this, this.tables, this.target, this.links, this.review);
    this.notes = new NoteReader(this, this.target, this.links);
    this.marks = new MarkReader(this, this.review, this.target.linksOf(Types.comments.filename));
  }

  read(bytes: Uint8Array): Uint8Array {
    for (const token of mendGroups(readTokens(bytes), () => this.log('the text is damaged'))) {
      if (token.kind === 'letters') this.onLetters(token.codes);
      else {
        this.endBytes();
        if (token.kind === 'open') this.open();
        else if (token.kind === 'close') this.close();
        else if (token.kind === 'binary') this.openData?.replace(token.bytes);
        else if (token.kind === 'hole') this.log('a part of the text is lost');
        else this.onWord(token.name, token.value);
      }
    }
    this.endBytes();
    const isCutOff = this.outer.length > 0;
    while (this.outer.length) this.close();
    // A group that never ends can take all text for something else.
    if (!this.hasText && (isCutOff || this.hasHiddenText)) {
      if (!this.hasLetters) throw new DamagedFileError('the file ends before its text');
      this.log('a part of the text is lost');
    }
    if (isCutOff) this.log('the text ends early');
    return this.save();
  }

  // Groups

  private open(): void {
    this.outer.push({ state: this.state, ends: [], isFirst: !this.hasOpenText });
    this.state = { ...this.state };
    this.isStarred = false;
    this.isNewGroup = true;
    if (this.outer.length > mostDepth) this.state.destination = 'skip';
    // Its name and its value are groups without a word.
    else if (this.state.destination === 'docvar') this.takeAside((letters) => this.about.addVariable(letters));
  }

  /** A paragraph has begun. */
  private get hasOpenText(): boolean {
    return this.text !== '' || this.flow.runs.length > 0;
  }

  private close(): void {
    const group = this.outer.pop();
    if (!group) return;
    const { paragraph, tabs, borders } = this.state;
    const isPlacing = paragraph !== group.state.paragraph && isPlaced(paragraph) && !group.ends.length;
    if (isPlacing && group.isFirst && this.isText && this.hasOpenText) this.flow.placed = { paragraph, tabs, borders };
    if (this.state.destination !== group.state.destination || group.ends.length) this.endText();
    // The last paragraph of a file may have no end of its own.
    if (this.outer.length === 0 && this.isText && this.hasOpenText) this.endParagraph();
    for (const end of group.ends.reverse()) end();
    this.state = group.state;
    this.toSkip = 0;
  }

  /** What is done when the present group ends. */
  atEnd(end: () => void): void {
    this.outer.at(-1)?.ends.push(end);
  }

  startDestination(name: string, end?: () => void): void {
    this.endText();
    this.state.destination = name;
    if (end) this.atEnd(end);
  }

  /** Reads the letters of the present group as something else than text. */
  takeAside(take: (letters: string) => void): void {
    const outer = this.aside;
    this.aside = '';
    this.startDestination('aside', () => {
      const own = this.aside;
      this.aside = outer;
      take(own);
    });
  }

  // Letters

  private get isText(): boolean {
    return this.state.destination === 'body';
  }

  private onLetters(codes: Uint8Array): void {
    this.isNewGroup = false;
    const own = codes.subarray(this.toSkip);
    this.toSkip -= codes.length - own.length;
    const { destination } = this.state;
    if (destination === 'pict' || destination === 'objdata') this.openData?.addLetters(own);
    else if (destination !== 'skip' && own.length) this.letters.push(own);
  }

  private endBytes(): void {
    if (!this.letters.length) return;
    const codes = joinBytes(this.letters);
    this.letters = [];
    const isBody = this.state.destination === 'body';
    const font = isBody ? this.tables.fonts.get(this.state.text['f'] ?? this.document['deff'] ?? 0) : undefined;
    const page = font?.codePage ?? this.document['ansicpg'] ?? 1252;
    const isOfSigns = font !== undefined && isSymbolFont(font.name);
    const letters = isOfSigns ? signsOf(codes) : decoderFor(page).decode(codes);
    this.addLetters(letters);
  }

  private addLetters(added: string): void {
    switch (this.state.destination) {
      case 'body':
        if (this.textLook !== this.state.text) this.endText();
        this.textLook = this.state.text;
        this.hasLetters ||= added.trim() !== '';
        // A sign stands for a picture that lies beside the file.
        this.text += this.hasLostPicture ? added.replace(/^¬/, '') : added;
        this.hasLostPicture = false;
        break;
      case 'fldinst':
        this.fields.addLetters(added);
        break;
      case 'aside':
        this.aside += added;
        break;
      case 'math':
        this.formula?.addLetters(added);
        break;
      case 'formfield':
        break;
      case 'sn':
      case 'sv':
        this.shapes.addLetters(added);
        break;
      case 'upr':
        break;
      default:
        if (this.tables.addLetters(added)) return;
        this.leaveTable();
        this.addLetters(added);
    }
  }

  /** A table of the head lacks its end: text stands in it. */
  private leaveTable(): void {
    this.log('a part of the formatting is lost');
    const { destination } = this.state;
    for (const { state } of [this, ...this.outer])
      if (state.destination === destination || state.destination === 'stylesheet') state.destination = 'body';
  }

  lookOf(text: Formatting): XmlElement | undefined {
    return this.writtenLooks.ofText(text, this.state.paragraph['s']);
  }

  endText(): void {
    if (!this.text) return;
    const children = this.text.split(/(\t)/).flatMap((part) => {
      if (part === '\t') return xml('w:tab');
      return part ? xml(isDeleted(this.textLook) ? 'w:delText' : 'w:t', { 'xml:space': 'preserve' }, part) : [];
    });
    this.text = '';
    const run = xml('w:r', {}, this.lookOf(this.textLook), children);
    this.flow.runs.push(this.review.run(this.textLook, run));
  }

  addElement(element: XmlElement): void {
    this.endText();
    const run = xml('w:r', {}, this.lookOf(this.state.text), element);
    this.flow.runs.push(this.review.run(this.state.text, run));
  }

  // Paragraphs, rows and sections

  /** How many tables stand around. */
  get depth(): number {
    const { itap, intbl } = this.state.paragraph;
    return Math.min(Math.max(itap ?? (intbl ? 1 : 0), 0), mostTables);
  }

  private endParagraph(section?: XmlElement, depth = this.depth): void {
    this.endText();
    this.fields.endParagraph();
    const { placed } = this.flow;
    const state = placed ? { ...this.state, ...placed } : this.state;
    this.flow.endParagraph(this.writtenLooks.ofParagraph(state, section), depth);
  }

  /** Reads a text of its own, which ends with the group. */
  takeText(end: (blocks: XmlElement[]) => void, links: TargetLinks = this.flow.links): void {
    this.endText();
    const { flow } = this;
    const endSections = this.sections.startText();
    this.flow = new TextFlow(links, this.writtenTables, () => this.row);
    this.state = { ...startState(), text: this.state.text };
    this.atEnd(() => {
      if (this.flow.runs.length || this.flow.paragraphs === 0) this.endParagraph();
      end(this.flow.end());
      this.flow = flow;
      endSections();
    });
  }

  nextDrawing(): number {
    return ++this.drawings;
  }

  /** Gives what says something of the text behind the present group. */
  saysBehind(): (kind: 'text' | 'paragraph', word: string, value: number) => void {
    const outer = this.outer.at(-1)?.state;
    return (kind, word, value) => {
      if (outer) this.looks.say(kind, word, value, outer);
    };
  }

  /** The picture or the object whose bytes are being read. */
  private get openData(): EmbeddedData | null {
    const { destination } = this.state;
    if (destination === 'pict') return this.shownPictures.data;
    return destination === 'objdata' ? this.objects.data : null;
  }

  describePicture(description: string | undefined, link: string | undefined): void {
    this.shownPictures.describe(description, link);
  }

  // Control words

  sayOfText(word: string, value: number): void {
    this.looks.say('text', word, value);
  }
  get row(): RowDefinition {
    return this.rows.row;
  }
  get pageBorders(): Record<string, Formatting> {
    return this.sections.borders;
  }

  private onWord(name: string, value: number | null): void {
    const isFirst = this.isNewGroup;
    this.isNewGroup = false;
    if (name === '*') {
      this.isStarred = true;
      this.isNewGroup = isFirst;
      return;
    }
    const isStarred = this.isStarred;
    this.isStarred = false;
    const { state } = this;
    if (state.destination !== 'body') {
      if (this.tables.isOfText(name, isFirst)) this.leaveTable();
      else if (name === 'par' || name === 'pard') {
        // Only where an end is lost do lines stand in plain data and in the properties of shapes.
        if (this.dataDepth === this.outer.length) this.leaveTable();
        else if (state.destination === 'skip') this.hasHiddenText = true;
        else if (state.destination === 'sn' || state.destination === 'sv') this.log('a part of the text is lost');
      }
    }
    if (state.destination === 'skip') return;
    if (state.destination === 'body' && usualWords.has(name)) {
      this.looks.onWord(name, value);
      return;
    }
    if (name === 'NeXTGraphic') {
      this.log('a picture is lost');
      this.hasLostPicture = true;
    }
    // Among the bytes of a picture stand its number and more, which are none of them.
    const isAside = isStarred && state.destination === 'pict' && name !== 'picprop';
    // Where no list is described, the number of a paragraph stands before it alone.
    const isOnlyLabel = name === 'listtext' && this.tables.overrides.size === 0;
    if (isAside || (hidden.has(name) && !isOnlyLabel)) {
      if (name === 'generator') this.takeAside((program) => this.onProgram(program));
      else this.startDestination('skip');
      this.dataDepth = dataNames.has(name) ? this.outer.length : -1;
      return;
    }
    if (name === 'u' && value !== null) {
      this.addLetters(String.fromCharCode(value < 0 ? value + 65_536 : value));
      this.toSkip = state.skipped;
      return;
    }
    if (name === 'uc') {
      state.skipped = Math.max(0, value ?? 1);
      return;
    }
    const letter = letters[name];
    // A sign can stand for a Unicode letter in older programs.
    if (letter !== undefined && this.toSkip > 0) this.toSkip--;
    else if (letter !== undefined) this.addLetters(letter);
    else if (
      !this.onFormula(name, value) &&
      !this.fields.onWord(name, value ?? 1) &&
      !this.shapes.onWord(name, value ?? 1) &&
      !this.about.onWord(name, value ?? 0) &&
      !this.marks.onWord(name, value ?? 0) &&
      !this.olderLists.onWord(name, value ?? 1) &&
      !this.notes.onWord(name) &&
      !this.onDestination(name) &&
      !this.tables.onWord(name, value ?? 0, isStarred) &&
      !this.rows.onWord(name, value ?? 1) &&
      !this.shownPictures.onWord(name, value ?? 1) &&
      !this.looks.onWord(name, value) &&
      !this.sections.onWord(name, value) &&
      !this.onDocument(name, value ?? 1) &&
      !this.onStructure(name, value ?? 0) &&
      isStarred
    )
      this.startDestination('skip');
  }

  inheritedFrom(style: number): State | undefined {
    return this.tables.inherited?.get(style);
  }

  private onProgram(name: string): void {
    if (isOfOpenFormats(name)) this.tables.inheritStyles();
  }

  private onFormula(name: string, value: number | null): boolean {
    if (name === 'mmath') {
      const formula = new Formula();
      this.startDestination('math', () => {
        this.formula = null;
        if (formula.element) this.flow.runs.push(formula.element);
      });
      this.formula = formula;
    } else if (this.state.destination !== 'math') return false;
    else if (this.formula?.begin(name, value)) this.atEnd(() => this.formula?.end());
    return true;
  }

  private onDocument(name: string, value: number): boolean {
    const page = olderSets[name];
    if (page === undefined && !documentWords.has(name)) return false;
    this.document[page === undefined ? name : 'ansicpg'] = page ?? value;
    return true;
  }

  private onDestination(name: string): boolean {
    if (name === 'listpicture')
      this.takeText((blocks) => {
        for (const run of blocks.flatMap(({ children }) => children)) {
          const drawing = run.child('w:drawing');
          if (drawing) this.tables.bullets.push(drawing);
        }
      }, this.target.linksOf(Types.numbering.filename));
    else if (['fonttbl', 'colortbl', 'stylesheet', 'listtable', 'listoverridetable', 'leveltext'].includes(name))
      this.startDestination(name);
    else if (name === 'levelnumbers' || name === 'listname') this.startDestination('skip');
    else if (name === 'pict') this.shownPictures.start(this.state.destination === 'sv' ? this.shapes.last : undefined);
    else if (name === 'object') this.objects.start();
    else if (name === 'objdata') this.startDestination(name);
    else if (name === 'result' && this.objects.data) this.objects.startResult();
    else if (name === 'upr') {
      // A text for programs that know one code page alone, and within it the same text for all others.
      const { destination } = this.state;
      const outer = this.doubled;
      this.startDestination(name, () => {
        this.doubled = outer;
      });
      this.doubled = destination;
    } else if (name === 'ud') this.state.destination = this.doubled;
    else if (name === 'shppict' || name === 'shpinst') return true;
    else if (name === 'shprslt') this.startDestination('skip');
    else return false;
    return true;
  }

  private onStructure(name: string, value: number): boolean {
    if (!this.isText) return name === 'tab' || name === 'par' || name === 'line';
    switch (name) {
      case 'par':
        this.endParagraph();
        break;
      case 'tab':
        this.addLetters('\t');
        break;
      case 'line':
        this.addElement(xml('w:br'));
        break;
      case 'lbr':
        this.addElement(xml('w:br', { 'w:type': 'textWrapping', 'w:clear': clears[value] }));
        break;
      case 'page':
        this.addElement(xml('w:br', { 'w:type': 'page' }));
        break;
      case 'column':
        this.addElement(xml('w:br', { 'w:type': 'column' }));
        break;
      case 'sect': {
        // Notes and headers have no sections of their own.
        const section = this.flow.links === this.links ? this.sections.end() : undefined;
        // Programs whose styles inherit end the last paragraph first.
        const isEnded = section && this.tables.inherited && !this.hasOpenText && this.flow.endSection(section);
        if (!isEnded) this.endParagraph(section);
        break;
      }
      case 'cell':
      case 'nestcell':
        this.endParagraph(undefined, name === 'cell' ? 1 : Math.max(2, this.depth));
        this.flow.endCell();
        break;
      case 'row':
      case 'nestrow':
        this.endText();
        this.flow.endRow(this.rows.row, this.review.ofEnd(this.state.text));
        break;
      case 'chftn':
        this.notes.addNumber();
        break;
      case 'chftnsep':
      case 'chftnsepc':
        this.addElement(xml(separators[name]!));
        break;
      case '-':
        this.addElement(xml('w:softHyphen'));
        break;
      default: {
        this.placedLeader = placedLeaders[name] ?? this.placedLeader;
        const [, area, side] = placedTab.exec(name) ?? [];
        if (!side) return this.fields.addWord(name);
        const place = { 'w:relativeTo': area === 'mar' ? 'margin' : 'indent', 'w:alignment': tabAlignments[side] };
        this.addElement(xml('w:ptab', { ...place, 'w:leader': this.placedLeader }));
        this.placedLeader = 'none';
      }
    }
    return true;
  }

  private get hasText(): boolean {
    return this.flow.runs.length > 0 || this.text !== '' || this.flow.paragraphs > 0;
  }

  // The package

  private save(): Uint8Array {
    if (!this.hasText || this.flow.runs.length || this.text) this.endParagraph();
    const { ground } = this.shapes;
    const paper = ground ? xml('w:background', { 'w:color': ground }) : undefined;
    this.flow.end().push(...this.marks.bookmarks.endAll(), this.sections.end());
    const add = (type: PartType, root: XmlElement): void => void this.links.add(type, () => root);
    add(
      Types.styles,
      stylesPart(this.tables.styles, this.tables.usualText(), this.tables, (row) => this.writtenTables.ofStyle(row)),
    );
    const numbering = numberingPart(this.tables);
    if (numbering) add(Types.numbering, numbering);
    this.notes.write();
    if (this.review.comments.length > 0) {
      const { comments, extended } = joinAnswers(this.review.comments, this.review.parents);
      add(Types.comments, comments);
      if (extended) add(Types.commentsExtended, extended);
    }
    add(
      Types.settings,
      xml(
        'w:settings',
        {},
        ground ? xml('w:displayBackgroundShape') : undefined,
        settingElements(this.document),
        this.about.variables(),
      ),
    );
    this.target.addXml(
      Types.mainDocument.filename,
      Types.mainDocument.contentType,
      xml('w:document', {}, paper, this.body),
    );
    this.about.write(this.target);
    return this.target.save();
  }
}
