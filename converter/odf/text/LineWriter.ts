/*
 * Turns the content of one paragraph into runs of WordprocessingML. write() goes through texts and
 * elements in order, and what they become is pushed to one list, with the format, the blanks and a
 * deletion in progress kept as state beside it. Nested content swaps the format or the list for a
 * while and puts it back. finish() closes the line and comes last; it can return several lines, as
 * deleted paragraphs end some early. Bookmarks, notes, comments, changes and open fields belong to
 * the document, because they reach beyond a paragraph.
 */
import { type XmlElement, xml } from '../../xml/XmlElement.ts';
import { ownMark } from '../base/annotations.ts';
import { Blanks } from '../base/Blanks.ts';
import { OdfElement } from '../base/OdfElement.ts';
import { type OdfStyle, Properties } from '../base/StyleSheet.ts';
import { piecesOf, type Script } from '../base/scripts.ts';
import { equationOf } from '../drawing/equations.ts';
import { calculation, choice, type FieldCode, quoted, type Surroundings } from './calculations.ts';
import { askingControl, contentControl, controlElements, dropDown } from './controls.ts';
import { markedField } from './fieldMarks.ts';
import { instructionOf } from './fields.ts';
import { drawings, hangOf } from './frames.ts';
import { styleId } from './namedStyles.ts';
import { textElement } from './order.ts';
import { addedData } from './References.ts';
import { runProperties, scriptProperties, setSize } from './runProperties.ts';
import type { Story } from './Story.ts';
import { numberPicture, worthOf } from './Values.ts';

/**
 * What a nesting of text styles comes to. formatOf makes one for each sequence of names and keeps
 * it, so equal places share the same elements.
 */
interface Format {
  /**
   * The w:rPr of a run, or undefined where the text says nothing of its own.
   */
  properties: XmlElement | undefined;
  /** The same for letters of other scripts than Latin. */
  readonly looks: Map<Script, XmlElement | undefined>;
  /** All that counts here, with the styles of the paragraph. */
  readonly whole: Properties;
  /** The styles of text around a place, the inmost first. */
  names: readonly string[];
}

/**
 * Built by hand, so that hidden text goes through the same layering of properties as looks that
 * come from a file.
 */
const hiddenLook = new OdfElement('style:text-properties');
hiddenLook.attributes.push('text:display', 'none');
export const hiddenText = new Properties([hiddenLook]);
/** Where readings stand above their letters, unless they are spread over them. */
const rubyPlaces: Readonly<Record<string, string>> = {
  left: 'left',
  center: 'center',
  right: 'right',
  'distribute-letter': 'distributeLetter',
};

/** Stands for the look of hidden text among the names of styles. */
const hidden = '\0hidden';

/** What a person fills in or chooses within a line. */
const controls = {
  'loext:content-control': contentControl,
  'text:drop-down': dropDown,
  'text:placeholder': askingControl,
  'text:text-input': askingControl,
} as const;

/** A formula that is nothing but a value. */
const constant = /^(?:\w+:)?\s*(?:"[^"]*"|[\d.]+)\s*$/;

const emphases = [
  'fo:font-weight',
  'fo:font-style',
  'fo:text-transform',
  'fo:font-variant',
  'style:text-line-through-style',
  'text:display',
] as const;

/**
 * One paragraph of the output. A paragraph of the file gives more than one when a deletion in it
 * spans several.
 */
export interface WrittenLine {
  runs: XmlElement[];
  /** How the end of the paragraph was changed. */
  change?: XmlElement;
}

/**
 * Looks at all depths, since a drawing lies within a run, and the run perhaps within a change or a
 * link.
 */
const holdsPicture = ({ name, children }: XmlElement): boolean =>
  name === 'w:drawing' || name === 'w:pict' || children.some(holdsPicture);

/** Writes what stands in one paragraph. */
export class LineWriter {
  private readonly story: Story;
  private readonly letters: Properties;
  private readonly around: Properties;
  /**
   * In points, from the paragraph with its styles. Readings above letters are measured by it.
   */
  private readonly size: number | undefined;
  /**
   * One state for the whole line, because blanks that follow each other may lie in different
   * elements. Deleted paragraphs get their own.
   */
  private blanks = new Blanks();
  /**
   * Lines that ended within this paragraph, before the one that is being written.
   */
  private readonly finished: WrittenLine[] = [];
  private readonly formats = new Map<string, Format>();
  /** The paragraph holds one drawing and nothing else: there are no letters that it could stand above or below. */
  isOneDrawing = false;
  /**
   * The list that everything is pushed to. runsOf and remove exchange it, so it has to be read
   * anew after content was written, not kept in a variable.
   */
  private out: XmlElement[] = [];
  /** Bookmarks around whole captions, and where they begin. */
  private readonly captions: { key: string; start: number }[] = [];
  /**
   * The look at the current place. Whoever changes it restores the outer one afterwards.
   */
  private format: Format;
  /**
   * Set while deleted paragraphs are written. Until then text goes into w:t; meanwhile it goes
   * into w:delText, and no variables are set and no formulas are calculated.
   */
  private deletion: ReturnType<Story['document']['changes']['deleted']>;
  /** Where the code of the last field begins. */
  private fieldCode = Number.POSITIVE_INFINITY;
  /** Text that goes into an index, by the marks around it. */
  private readonly indexed = new Map<string, { node: OdfElement; text: string }>();

  /**
   * @param letters what the paragraph says directly about its text
   * @param around all that it says about its text, with its styles
   */
  constructor(story: Story, letters: Properties, around: Properties) {
    this.story = story;
    this.letters = letters;
    this.around = around;
    this.size = around.fontSize();
    // Has to come last: formatOf reads the story and both sets of properties.
    this.format = this.formatOf([]);
  }

  /**
   * To be called once, after all content: each call would add the current line again.
   */
  finish(): readonly WrittenLine[] {
    const { changes } = this.story.document;
    // An insertion that is still open here also covers the end of the paragraph.
    const { inserted } = changes;
    for (const { key, start } of this.captions) {
      const end = this.story.document.bookmarkEnd(key);
      // The bookmark of a caption ends behind the last run that holds no picture. With bookmark,
      // label and number at 0 to 2 and a picture at 3, the end goes in at 3, before the picture.
      // It never goes before the start.
      const last = this.out.findLastIndex((run) => !holdsPicture(run));
      if (end) this.out.splice(Math.max(last + 1, start), 0, end);
    }
    this.finished.push({ runs: this.out, change: inserted && changes.element('w:ins', inserted) });
    return this.finished;
  }

  /**
   * Layers the styles from the inmost outwards, each one behind those before it, with the direct
   * formatting of the paragraph last. The result is kept under the joined names.
   */
  private formatOf(names: readonly string[]): Format {
    const key = names.join('\n');
    const known = this.formats.get(key);
    if (known) return known;
    const { styles } = this.story;
    let named: string | undefined;
    let properties = Properties.none;
    for (const name of names) {
      if (name === hidden) {
        properties = properties.over(hiddenText);
        continue;
      }
      const chain = styles.chain('text', name);
      // The nearest style that isn't automatic is the one that can be named in the output. A run
      // takes a single w:rStyle, so the inmost such style wins.
      const common = chain.find((style) => !style.isAutomatic);
      named ??= common?.name;
      // Direct formatting of the paragraph is behind that of its text here, and before any style there.
      const isOutweighed = !this.letters.isEmpty || names.length > 1 || this.isTwiceEmphasized(chain);
      // Normally the named style speaks for itself and only the automatic ones before it are
      // written out. For an automatic style over "Strong", that is w:rStyle for "Strong" and the
      // properties of the automatic one. Where something would outweigh the named style, its
      // properties are written out too.
      const used = isOutweighed ? chain : chain.filter((style) => style.isAutomatic);
      properties = properties.over(styles.gather(used, 'text'));
    }
    const whole = properties.over(this.letters);
    const elements = runProperties(whole, styles);
    // The nearest size decides. A percentage refers to the size around it, so it can be worked out
    // only with the properties of the paragraph behind those of the text.
    const size = whole.nodes.find((node) => node.get('fo:font-size'))?.get('fo:font-size');
    if (size?.endsWith('%')) setSize(elements, properties.over(this.around));
    // The schema wants w:rStyle first within w:rPr.
    if (named) elements.unshift(xml('w:rStyle', { 'w:val': styleId('text', named) }));
    const look = elements.length > 0 ? xml('w:rPr', {}, elements) : undefined;
    const format = { names, properties: look, looks: new Map([['', look] as const]), whole: whole.over(this.around) };
    this.formats.set(key, format);
    return format;
  }

  /** There, a style that emphasizes text takes away the same emphasis of its paragraph's style. */
  private isTwiceEmphasized(chain: readonly OdfStyle[]): boolean {
    const own = this.story.styles.gather(chain, 'text');
    // Bold letters in a paragraph whose style is bold too would turn out plain, so the weight has
    // to be written directly. Only equal values are such a case.
    return emphases.some((name) => own.get(name) !== undefined && own.get(name) === this.around.get(name));
  }

  /** Adds a run with the formatting that counts here. */
  add(...content: XmlElement[]): void {
    this.addRun(this.format.properties, ...content);
  }

  private addRun(look: XmlElement | undefined, ...content: XmlElement[]): void {
    this.put(xml('w:r', {}, look, content));
  }

  /** Adds a run, or what stands for one, with the change that it belongs to. */
  private put(run: XmlElement): void {
    // The insertion is looked up for every run, because it may begin or end in the middle of the
    // line. A deletion goes first if both are there.
    const { changes } = this.story.document;
    const { inserted } = changes;
    if (this.deletion) this.out.push(changes.element('w:del', this.deletion, run));
    else this.out.push(inserted ? changes.element('w:ins', inserted, run) : run);
  }

  private text(text: string): void {
    const taken = this.blanks.take(text);
    // Marks of an index can overlap, so each one that is open collects the text for itself.
    for (const mark of this.indexed.values()) mark.text += taken;
    // As a letter, a place where a word may break would always be seen.
    for (const [index, part] of taken.split('\u00ad').entries()) {
      // Text with one soft hyphen gives two parts and a w:softHyphen between them. A part may be
      // empty, if the hyphen stands at an end, and then needs no run.
      if (index > 0) this.special(xml('w:softHyphen'));
      if (part) this.addLetters(part);
    }
  }

  private addLetters(taken: string): void {
    const name = this.deletion ? 'w:delText' : 'w:t';
    let letters: XmlElement | undefined;
    let look: XmlElement | undefined;
    // Pieces of different scripts that look the same are joined into one run. Comparing the
    // objects is enough, since lookOf returns the same one for the same script; undefined is a
    // look as well, hence the check for letters.
    for (const { script, text } of piecesOf(taken)) {
      const own = this.lookOf(script);
      if (letters && own === look) letters.text += text;
      else this.addRun((look = own), (letters = xml(name, { 'xml:space': 'preserve' }, text)));
    }
  }

  private lookOf(script: Script): XmlElement | undefined {
    const { looks, properties, whole } = this.format;
    // Asks has() and not the value, as undefined is a valid result. A script that needs nothing
    // more shares the common look, which lets its letters join the run before.
    if (!looks.has(script)) {
      const more = scriptProperties(whole, script);
      looks.set(script, more.length > 0 ? textElement([...(properties?.children ?? []), ...more]) : properties);
    }
    return looks.get(script);
  }

  private special(...content: XmlElement[]): void {
    // Blanks on either side of a tab or a break don't follow each other, so they must not be taken
    // together.
    this.blanks.interrupt();
    this.add(...content);
  }

  /**
   * A field is a row of runs: begin, its code, separate, the text shown, end. The dirty mark asks
   * the reading program to work out the text anew.
   */
  private fieldMark(type: 'begin' | 'separate' | 'end', data?: XmlElement, isWaiting = false): void {
    this.special(xml('w:fldChar', { 'w:fldCharType': type, 'w:dirty': isWaiting ? '1' : undefined }, data));
  }

  private startField(instruction: string | FieldCode, data?: XmlElement, isWaiting = false): void {
    this.fieldMark('begin', data, isWaiting);
    this.code(typeof instruction === 'string' ? [` ${instruction} `] : [' ', ...instruction, ' ']);
  }

  /**
   * Writes code that may hold fields itself. Plain parts are gathered into one w:instrText; a part
   * with code of its own becomes a whole field in between.
   */
  private code(code: FieldCode): void {
    let text = '';
    const add = (): void => {
      if (text) this.add(xml('w:instrText', { 'xml:space': 'preserve' }, text));
      text = '';
    };
    for (const part of code) {
      if (typeof part === 'string') text += part;
      else {
        // What was gathered so far has to go out first, or the nested field would stand before it.
        add();
        this.startField(part.code);
        this.fieldMark('separate');
        // The result of a nested field is still code of the outer one, so it goes into w:instrText
        // and not into w:t.
        text = part.shown;
        add();
        this.fieldMark('end');
      }
    }
    add();
  }

  /**
   * Without a text to show, the field has no separator, as for the entries of an index. An empty
   * list still writes one.
   */
  private field(instruction: string | FieldCode, shown?: OdfElement['content']): void {
    // Some programs leave the number of a page to whoever opens the file.
    const isBlank = shown?.every((part) => !(typeof part === 'string' ? part : part.text).trim());
    this.startField(instruction, undefined, isBlank && String(instruction).startsWith('PAGEREF'));
    if (shown) {
      this.fieldMark('separate');
      this.write(shown);
    }
    this.fieldMark('end');
  }

  /** What formulas find around here. */
  private surroundings(table?: string): Surroundings {
    const { values } = this.story.document;
    return {
      table,
      separator: values.separator,
      // Gives the code that stands for a name in a formula, or undefined for one that isn't known.
      find: (name) => {
        // With dots, the name is that of a column behind its sources: "base.table.city" becomes a
        // merge field for "city".
        const [column, ...places] = name.split('.').reverse();
        if (places.length > 0) return [{ code: [`MERGEFIELD ${quoted(column!)}`], shown: `«${column}»` }];
        if (name === 'page') return [{ code: ['PAGE'], shown: '1' }];
        const waiting = values.waiting(name);
        // A value that waits to be set gets its SET field here, before get() looks for its
        // bookmark. Callers ask for the code before they start their own field, so the SET field
        // lands in front of it and not inside.
        if (waiting !== undefined && this.canSet) this.setUnseen(name, waiting);
        const known = values.get(name);
        return known && [known.bookmark];
      },
    };
  }

  /** Other programs look for values in the text itself, and not in its headers and notes. */
  private get canSet(): boolean {
    return this.deletion === undefined && this.story.isMain;
  }

  /**
   * Sets a variable without showing it: the result of a SET field isn't displayed, but the
   * bookmark around it can be referred to.
   */
  private setUnseen(name: string, text: string): void {
    const { document } = this.story;
    const key = document.values.set(name, text, document.references);
    this.startField(`SET ${document.references.bookmark(key)} ${quoted(text)}`);
    this.fieldMark('separate');
    this.out.push(document.bookmarkStart(key));
    this.text(text);
    this.endBookmark(key);
    this.fieldMark('end');
  }

  /** A variable, where it is set or where it is shown. */
  private value(node: OdfElement): void {
    const { document, styles } = this.story;
    const { values } = document;
    const name = node.get('text:name') ?? '';
    // Names that end in -set or -input give a variable its value. The input of a user field is the
    // exception and is treated as showing one.
    const isSet = /-(set|input)$/.test(node.name) && node.name !== 'text:user-field-input';
    const known = values.get(name);
    // A value that still waits is set at the first place in the main text that shows it, if no
    // formula has done so before.
    if (this.canSet && (isSet || values.waiting(name) !== undefined)) {
      if (node.get('text:display') === 'none') {
        this.setUnseen(name, worthOf(node));
        return;
      }
      const formula = node.get('text:formula');
      // The formula is read before the new value is set, so a variable that counts on from itself
      // refers to its former bookmark. A formula that is a mere number or quoted text needs no
      // field.
      const code = formula && !constant.test(formula) ? this.formula(node, formula) : undefined;
      const key = values.set(name, node.text, document.references);
      this.out.push(document.bookmarkStart(key));
      if (code) this.field(code, node.content);
      else this.write(node.content);
      this.endBookmark(key);
    } else if (known && !isSet && !this.deletion) {
      // The same number can be written otherwise here.
      const { picture } = numberPicture(styles, node.get('style:data-style-name'), values.culture);
      const isWrittenAnew = picture && known.shown !== node.text;
      // A REF repeats the text of the bookmark as it is. For another way to write the number, the
      // field calculates with the bookmark and formats the result by the picture.
      this.field(isWrittenAnew ? `= ${known.bookmark}${picture}` : `REF ${known.bookmark}`, node.content);
    } else this.write(node.content);
  }

  private formula(node: OdfElement, formula: string): FieldCode | undefined {
    const { document, styles } = this.story;
    // The formulas that came from other programs don't say in which table they stand.
    const table = node.name === 'text:table-formula' ? '' : node.get('table:name');
    const code = calculation(formula, this.surroundings(table));
    if (!code) document.loseFormula();
    const { picture, isShare } = numberPicture(styles, node.get('style:data-style-name'), document.values.culture);
    // A share is kept as a fraction but shown in hundredths, 0.25 as 25, hence the multiplication.
    // The first part of the code is dropped because "= (" takes its place.
    return code && (isShare ? ['= (', ...code.slice(1), `)*100${picture}`] : [...code, picture]);
  }

  /** A text that a condition decides on. */
  private choice(node: OdfElement, texts: readonly [string, string], shown: string): boolean {
    const condition = node.get('text:condition');
    // Deleted text gets no field. The result false leaves it to the caller to write the text in
    // another way.
    const code = condition && !this.deletion ? choice(condition, texts, this.surroundings()) : undefined;
    if (condition && !code) this.story.document.loseFormula();
    if (!code) return false;
    this.startField(code);
    this.fieldMark('separate');
    this.text(shown);
    this.fieldMark('end');
    return true;
  }

  /** What an index has of a place. */
  private indexEntry(node: OdfElement, text: string): void {
    // Keys that are missing or blank fall out, as flatMap turns an empty list into nothing.
    const keys = [node.get('text:key1'), node.get('text:key2'), text].flatMap((key) => key?.trim() || []);
    // Colons separate the levels of an entry, so those within a key get a backslash, as do quotes
    // and backslashes. The keys "A" and "b:c" give A:b\:c.
    const entry = keys.map((key) => key.replace(/[":\\]/g, '\\$&')).join(':');
    if (entry) this.field(`XE "${entry}"`);
  }

  /** Number of a caption, with the bookmarks for what refers to it. */
  private sequence(node: OdfElement, instruction: string | FieldCode): void {
    const { references, values } = this.story.document;
    const name = node.get('text:ref-name') ?? '';
    // Three bookmarks can refer to one caption: its number alone, its label with the number, and
    // the whole text.
    const [number, label, caption] = [`number ${name}`, `label ${name}`, `caption ${name}`];
    // Its label begins with the paragraph, or behind the picture that stands there.
    const start = this.out.findLastIndex(holdsPicture) + 1;
    for (const one of [label, caption])
      if (references.isUsed(one)) this.out.splice(start, 0, this.story.document.bookmarkStart(one));
    // The text of the caption is still to come, so this bookmark is closed in finish(). The other
    // two end right behind the number.
    if (references.isUsed(caption)) this.captions.push({ key: caption, start });
    if (references.isUsed(number)) this.out.push(this.story.document.bookmarkStart(number));
    const chapters = values.chapters.get(node.get('text:name') ?? '');
    if (chapters) {
      const { level, separator } = chapters;
      // The last separator divides the chapter from the number, since a chapter may hold the same
      // sign: "1.2.3" is chapter "1.2" and number "3".
      const end = node.text.lastIndexOf(separator);
      // Before the first numbered heading, there is no number of a chapter.
      if (end > 0) {
        this.field(`STYLEREF ${level} \\s`, [node.text.slice(0, end)]);
        this.text(separator);
      }
      const code = typeof instruction === 'string' ? [instruction] : instruction;
      // The switch \s starts the count again at each heading of that level.
      this.field([...code, ` \\s ${level}`], [end > 0 ? node.text.slice(end + separator.length) : node.text]);
    } else this.field(instruction, node.content);
    for (const one of [number, label]) this.endBookmark(one);
  }

  private styled(name: string | undefined, content: readonly (OdfElement | string)[]): void {
    const outer = this.format;
    // The inmost name goes first, which is the order that formatOf relies on.
    if (name) this.format = this.formatOf([name, ...outer.names]);
    this.write(content);
    this.format = outer;
  }

  /** What is written for a part of the line that something else goes around. */
  private runsOf(write: () => void): XmlElement[] {
    // Lends an empty list to the writer and takes back what was put there, so that it can be
    // wrapped before it joins the line.
    const outer = this.out;
    this.out = [];
    write();
    const runs = this.out;
    this.out = outer;
    return runs;
  }

  private link(node: OdfElement): void {
    const address = node.get('xlink:href') ?? '';
    const anchor = address.startsWith('#') ? this.story.document.references.anchor(address) : undefined;
    const style = node.get('text:style-name') ?? 'Internet_20_link';
    // The style is applied only if the file has it, also where the link names none and the usual
    // one is tried.
    const runs = this.runsOf(() => this.styled(this.story.styles.style('text', style) && style, node.content));
    if (!address) for (const run of runs) this.out.push(run);
    else {
      // An anchor leads to a bookmark within the document. An address without one needs a
      // relationship, whose id is written instead.
      const target = anchor === undefined ? { 'r:id': this.story.links.link(address) } : { 'w:anchor': anchor };
      this.out.push(xml('w:hyperlink', { ...target, 'w:tooltip': node.get('office:title') }, runs));
    }
  }

  private remove(node: OdfElement): void {
    const { changes } = this.story.document;
    const deletion = changes.deleted(node.get('text:change-id'));
    // Nothing is written for a change that is no known deletion, and a deletion within a deleted
    // text isn't entered again.
    if (!deletion || this.deletion) return;
    // Its paragraphs lie elsewhere in the file: their blanks and those around it are apart.
    const { blanks } = this;
    // The first deleted paragraph continues the current line and the last stays open for what
    // follows. Between x and y, the deleted paragraphs A and B give two lines: x with A, then B
    // with y.
    deletion.content.forEach((block, index) => {
      if (index > 0) {
        // The break between deleted paragraphs was deleted as well, so the end of the line is
        // marked with the same change.
        this.finished.push({ runs: this.out, change: changes.element('w:del', deletion) });
        this.out = [];
      }
      this.deletion = deletion;
      this.blanks = new Blanks();
      if (block.name === 'text:p' || block.name === 'text:h') this.write(block.content);
      else this.text(block.text);
      this.deletion = undefined;
    });
    this.blanks = blanks;
  }

  write(content: readonly (OdfElement | string)[]): void {
    for (const part of content) {
      if (part instanceof OdfElement) this.element(part);
      else this.text(part);
    }
  }

  private element(node: OdfElement): void {
    const { story } = this;
    const { document } = story;
    // Cases that return are done. Those that break go on below the switch, where the element is
    // tried as a field and otherwise written as its plain content.
    switch (node.name) {
      case 'text:span':
        this.styled(node.get('text:style-name'), node.content);
        return;
      case 'text:a':
        this.link(node);
        return;
      case 'text:s':
        this.special(xml('w:t', { 'xml:space': 'preserve' }, ' '.repeat(node.count('text:c', 1, 10_000, 1))));
        return;
      case 'text:tab':
        this.special(xml('w:tab'));
        return;
      case 'text:line-break':
        this.special(xml('w:br'));
        return;
      case 'text:soft-hyphen':
        this.special(xml('w:softHyphen'));
        return;
      case 'text:note': {
        const kind = node.get('text:note-class') === 'endnote' ? 'endnote' : 'footnote';
        const id = document.addNote(kind, node, story);
        const name = `note ${node.get('text:id')}`;
        const isReferredTo = document.references.isUsed(name);
        // The bookmark goes around the mark of the note, so that references to the note find it.
        if (isReferredTo) this.out.push(document.bookmarkStart(name));
        const outer = this.format;
        // Applies to the mark alone. add() takes nothing but the properties from a format, so the
        // other members can be those of the text around.
        this.format = { ...outer, properties: xml('w:rPr', {}, xml('w:vertAlign', { 'w:val': 'superscript' })) };
        const label = ownMark(node);
        this.special(
          xml(`w:${kind}Reference`, { 'w:customMarkFollows': label ? 1 : undefined, 'w:id': id }),
          ...(label ? [xml('w:t', { 'xml:space': 'preserve' }, label)] : []),
        );
        this.format = outer;
        if (isReferredTo) this.endBookmark(name);
        return;
      }
      case 'office:annotation': {
        const id = document.addComment(node, story);
        this.out.push(xml('w:commentRangeStart', { 'w:id': id }));
        // A comment without an end belongs to a single place, so its range is closed at once.
        // Otherwise office:annotation-end closes it.
        if (!document.references.hasEnd(node.get('office:name'))) this.endComment(id);
        return;
      }
      case 'office:annotation-end':
        this.endComment(document.commentOf(node.get('office:name')));
        return;
      case 'text:bookmark':
      case 'text:bookmark-start':
      case 'text:reference-mark':
      case 'text:reference-mark-start': {
        // Some names of bookmarks carry the data of a field. Start and end both ask addedData
        // about the same name, so a field that is begun here is also ended as one.
        const data = node.name.endsWith('-start') ? addedData(node.get('text:name')) : undefined;
        if (data) {
          this.startField(data);
          this.fieldMark('separate');
          return;
        }
        this.out.push(document.bookmarkStart(node.get('text:name') ?? ''));
        if (node.name.endsWith('-start')) return;
        this.endBookmark(node.get('text:name') ?? '');
        return;
      }
      case 'text:bookmark-end':
      case 'text:reference-mark-end':
        if (addedData(node.get('text:name'))) this.fieldMark('end');
        else this.endBookmark(node.get('text:name') ?? '');
        return;
      case 'text:change-start':
        document.changes.begin(node.get('text:change-id'));
        return;
      case 'text:change-end':
        document.changes.end(node.get('text:change-id'));
        return;
      case 'text:change':
        this.remove(node);
        return;
      case 'loext:content-control':
      case 'text:drop-down':
      case 'text:placeholder':
      case 'text:text-input': {
        const runs = this.runsOf(() => this.write(node.content));
        // The control wraps the runs of its content, so one without any runs is left out.
        if (runs.length > 0) this.out.push(controls[node.name](node, runs));
        return;
      }
      case 'field:fieldmark':
      case 'field:fieldmark-start': {
        const marked = markedField(node);
        if (marked) this.startField(marked.instruction, marked.data);
        if (node.name === 'field:fieldmark-start') {
          // Start and end may lie in different paragraphs, hence the list in the document. A field
          // that isn't understood is noted as false, or its end would close the field around it.
          document.openFields.push(marked !== undefined);
          if (marked) this.fieldMark('separate');
          // Runs from here up to the separator are the code in the words of the file, which the
          // instruction already replaces.
          this.fieldCode = this.out.length;
        } else if (marked) this.fieldMark('end');
        return;
      }
      case 'field:fieldmark-separator':
        // What stands before it says what the field does.
        this.out.length = Math.min(this.out.length, this.fieldCode);
        return;
      case 'field:fieldmark-end':
        if (document.openFields.pop()) this.fieldMark('end');
        return;
      case 'text:conditional-text': {
        // The text shown last serves as the result of the field, or is written plainly if the
        // condition can't be translated.
        const [yes, no] = ['true', 'false'].map((one) => node.get(`text:string-value-if-${one}`) ?? '');
        if (this.choice(node, [yes!, no!], node.text)) return;
        break;
      }
      case 'text:hidden-text': {
        const text = node.get('text:string-value') ?? node.text;
        const isHidden = node.get('text:is-hidden') === 'true';
        // The condition tells when to hide, so the empty text is the one for true.
        if (this.choice(node, ['', text], isHidden ? '' : text)) return;
        if (!isHidden) break;
        this.styled(hidden, [text]);
        return;
      }
      case 'text:variable-set':
      case 'text:variable-get':
      case 'text:variable-input':
      case 'text:user-field-get':
      case 'text:user-field-input':
        this.value(node);
        return;
      case 'text:hidden-paragraph':
        if (node.get('text:condition')) document.loseFormula();
        break;
      case 'text:expression':
      case 'text:table-formula': {
        // Where the formula itself is on display, there is nothing to calculate and its text is
        // kept.
        const formula = node.get('text:display') === 'formula' ? undefined : node.get('text:formula');
        const code = formula && !this.deletion ? this.formula(node, formula) : undefined;
        if (!code) break;
        this.field(code, node.content);
        return;
      }
      case 'text:alphabetical-index-mark':
        this.indexEntry(node, node.get('text:string-value') ?? '');
        return;
      case 'text:alphabetical-index-mark-start':
        // The text up to the end mark is collected in text(), and the entry is written when that
        // mark comes.
        this.indexed.set(node.get('text:id') ?? '', { node, text: '' });
        return;
      case 'text:alphabetical-index-mark-end': {
        const mark = this.indexed.get(node.get('text:id') ?? '');
        this.indexed.delete(node.get('text:id') ?? '');
        if (mark) this.indexEntry(mark.node, mark.text);
        return;
      }
      case 'text:ruby':
        this.ruby(node);
        return;
      case 'text:soft-page-break':
      case 'text:toc-mark':
      case 'text:script':
      case 'office:event-listeners':
        return;
    }
    if (node.name === 'draw:control') {
      const { properties } = this.format;
      const run = (text: string): XmlElement =>
        xml('w:r', {}, properties, xml('w:t', { 'xml:space': 'preserve' }, text));
      this.blanks.interrupt();
      this.out.push(...controlElements(node, document.pack, run));
      return;
    }
    if (node.name.startsWith('draw:')) {
      // Links can name a drawing under any of these three kinds, whichever it is.
      for (const kind of ['frame', 'graphic', 'ole']) this.markLinked(`${kind} ${node.get('draw:name')}`);
      const equation = equationOf(node, document.pack);
      if (equation) {
        this.blanks.interrupt();
        // An equation is no content of a w:r, so it goes in directly, still wrapped in the change
        // that it belongs to.
        this.put(equation);
        return;
      }
      // w:position counts in half points and lowers what is negative: a hang of 3 points is
      // written as -6.
      const hang = this.isOneDrawing ? 0 : Math.round(hangOf(node, story) * 2);
      const look = hang ? xml('w:rPr', {}, xml('w:position', { 'w:val': -hang })) : this.format.properties;
      this.blanks.interrupt();
      for (const drawing of drawings(node, story)) this.addRun(look, drawing);
      return;
    }
    const field = instructionOf(node, story.styles, document.references);
    // The text of other fields is kept as it was last.
    if (field && node.name === 'text:sequence') this.sequence(node, field);
    else if (field) this.field(field, node.content);
    else this.write(node.content);
  }

  /** Letters with their reading above them. */
  private ruby(node: OdfElement): void {
    const base = node.child('text:ruby-base')?.content ?? [];
    const reading = node.child('text:ruby-text')?.text ?? '';
    // Deleted letters and those without a reading are written as ordinary text.
    if (!reading || this.deletion) {
      this.write(base);
      return;
    }
    const runs = this.runsOf(() => this.write(base));
    const look = this.story.styles.properties('ruby', node.get('text:style-name'), 'ruby');
    // In half points, 12 points being assumed if no size is known. That gives 24 for the letters,
    // 12 for the reading and a raise of 22.
    const size = Math.round((this.size ?? 12) * 2);
    const value = (name: string, val: string | number): XmlElement => xml(name, { 'w:val': val });
    const properties = [
      value('w:rubyAlign', rubyPlaces[look.get('style:ruby-align') ?? ''] ?? 'distributeSpace'),
      value('w:hps', Math.round(size / 2)),
      value('w:hpsRaise', size - 2),
      value('w:hpsBaseText', size),
      value('w:lid', 'ja-JP'),
    ];
    const small = xml('w:rPr', {}, value('w:sz', Math.round(size / 2)));
    const above = xml('w:r', {}, small, xml('w:t', { 'xml:space': 'preserve' }, reading));
    const parts = [xml('w:rubyPr', {}, properties), xml('w:rt', {}, above), xml('w:rubyBase', {}, runs)];
    // Who knows no readings shows the letters as the run around them looks.
    this.addRun(runs[0]?.child('w:rPr') ?? this.format.properties, xml('w:ruby', {}, parts));
  }

  /** Marks a place to which links lead. */
  markLinked(key: string): void {
    // Unlike other bookmarks, this one encloses nothing and is written only if some link asks for
    // it.
    if (!this.story.document.references.hasLinkTo(key)) return;
    this.out.push(this.story.document.bookmarkStart(key));
    this.endBookmark(key);
  }

  private endBookmark(name: string): void {
    const end = this.story.document.bookmarkEnd(name);
    if (end) this.out.push(end);
  }

  private endComment(id: number | undefined): void {
    if (id === undefined) return;
    // The range alone shows no comment: the run with the reference has to follow its end.
    this.out.push(xml('w:commentRangeEnd', { 'w:id': id }), xml('w:r', {}, xml('w:commentReference', { 'w:id': id })));
  }
}
