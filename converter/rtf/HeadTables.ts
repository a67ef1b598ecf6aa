import { nameOfLevel } from '../docx/nameOfLevel.ts';
import { pageOfCharset, pageOfName } from '../package/codePages.ts';
import type { XmlElement } from '../xml/XmlElement.ts';
import type { ListLevel, ListTables, OwnLevel } from './lists.ts';
import { type NamedStyle, usualText } from './parts.ts';
import type { Tables } from './properties.ts';
import type { Formatting, State } from './state.ts';
import type { RowDefinition } from './TableWriter.ts';
import { alignments } from './words.ts';

interface Font {
  name: string;
  codePage: number;
}

/** The reader of the groups that the tables stand in. */
interface Groups {
  readonly state: State;
  readonly document: Formatting;
  /** The row that is being described. */
  readonly row: RowDefinition;
  atEnd(end: () => void): void;
}

/** Names of fonts and styles end with a semicolon. */
const nameOf = (text: string): string => text.replace(/;.*$/s, '').trim();

/** Some programs name the single cuts of a font, like "TimesNewRomanPS-BoldMT": their bold is said once more. */
const familyOf = (cut: string): string =>
  cut
    .replace(/-(Regular|Roman|Bold|Italic|Oblique|BoldItalic|BoldOblique)(MT)?$/, '')
    .replace(/(?:PS)?(?:MT)?$/, '')
    .replace(/(?<=[a-z])(?=[A-Z])/g, ' ');

const lineWords = new Set(['par', 'pard', 'plain', 'sectd']);
const styleKinds: Readonly<Record<string, NamedStyle['kind']>> = { s: 'paragraph', ts: 'table' };
/** The words of a style whose values may be zero. */
const numbers = new Set(['sbasedon', 'snext', 'spriority']);

/** What stands at the head of a file, and is referred to by numbers: fonts, colours, styles and lists. */
export class HeadTables implements Tables, ListTables {
  readonly fonts = new Map<number, Font>();
  readonly colors: (string | null)[] = [];
  readonly styles: NamedStyle[] = [];
  readonly lists = new Map<number, ListLevel[]>();
  readonly overrides = new Map<number, number>();
  readonly ownLevels = new Map<number, OwnLevel[]>();
  readonly bullets: XmlElement[] = [];
  /** Styles of which text leaves out what it has from them, by their numbers. */
  inherited: ReadonlyMap<number, State> | undefined;
  private ownLevel: OwnLevel[] = [];
  private color: { red: number; green: number; blue: number } | null = null;
  private listLevels: ListLevel[] = [];
  private listId = 0;

  constructor(private readonly groups: Groups) {}

  usualText(): XmlElement {
    return usualText(this.groups.document, this);
  }

  /** Answers whether the letters are of the table: what stands behind a name may be text, where the table lacks its end. */
  addLetters(added: string): boolean {
    const { destination, text } = this.groups.state;
    if (destination === 'fonttbl' || destination === 'style' || destination === 'stylesheet') {
      const isFont = destination === 'fonttbl';
      const entry = isFont ? this.fonts.get(text['f'] ?? 0) : this.styles.at(-1);
      const isBetween = isFont ? text['f'] === undefined : destination === 'stylesheet';
      if (entry && (isBetween || /;\s*$/.test(entry.name)) && /^[^;]*[^\s;][^;]*$/.test(added)) return false;
      if (entry && !isBetween) entry.name += added;
    } else if (destination === 'colortbl') {
      for (const letter of added) if (letter === ';') this.endColor();
    } else if (destination === 'leveltext') {
      const level = this.listLevels.at(-1);
      if (level) level.text += added;
    }
    return true;
  }

  /** Whether a word is one of the text, which a table has swallowed that lacks its end. */
  isOfText(name: string, isFirst: boolean): boolean {
    const { destination } = this.groups.state;
    // Each style has a group of its own.
    if (destination === 'stylesheet') return !isFirst && this.styles.length > 0;
    if (!lineWords.has(name)) return false;
    if (destination === 'style') return name === 'par' || name === 'sectd';
    return destination === 'fonttbl' || destination === 'colortbl' || destination === 'listtable';
  }

  private endColor(): void {
    const { color } = this;
    const digits = (value: number): string => Math.min(value, 255).toString(16).padStart(2, '0');
    this.colors.push(color && `${digits(color.red)}${digits(color.green)}${digits(color.blue)}`.toUpperCase());
    this.color = null;
  }

  onWord(name: string, value: number, isStarred: boolean): boolean {
    const { destination } = this.groups.state;
    if (destination === 'fonttbl') this.onFont(name, value);
    else if (destination === 'colortbl') {
      if (name !== 'red' && name !== 'green' && name !== 'blue') return true;
      this.color ??= { red: 0, green: 0, blue: 0 };
      this.color[name] = value;
    } else if (destination === 'style' && /^s(basedon|next|link|priority|semihidden|unhideused|autoupd)$/.test(name))
      this.styles.at(-1)!.look[name] = numbers.has(name) ? value : value || 1;
    else if (destination === 'stylesheet' && ['s', 'cs', 'ds', 'ts'].includes(name)) this.startStyle(name, value);
    else if (destination === 'stylesheet' && !isStarred) {
      // The first style has no number.
      this.startStyle('s', 0);
      return false;
    } else return this.onList(name, value);
    return true;
  }

  private onFont(name: string, value: number): void {
    const { state, document } = this.groups;
    const { ansicpg = 1252 } = document;
    if (name === 'f') {
      state.text = { ...state.text, f: value };
      this.fonts.set(value, { name: '', codePage: ansicpg });
      this.groups.atEnd(() => {
        const font = this.fonts.get(value);
        if (!font) return;
        const given = nameOf(font.name);
        font.name = document['cocoartf'] === undefined ? given : familyOf(given);
        if (font.codePage === 1252) font.codePage = pageOfName(given) ?? font.codePage;
      });
    } else if (name === 'fcharset' || name === 'cpg') {
      const font = this.fonts.get(state.text['f'] ?? 0);
      if (font) font.codePage = name === 'cpg' ? value : pageOfCharset(value, ansicpg);
    }
  }

  private startStyle(name: string, number: number): void {
    const { groups } = this;
    const { state } = groups;
    if (name === 'ds') {
      state.destination = 'skip';
      return;
    }
    const { deff } = groups.document;
    const usualFont = name === 's' && deff !== undefined ? { f: deff } : {};
    Object.assign(state, { text: {}, paragraph: {}, destination: 'style' });
    const style: NamedStyle = { kind: styleKinds[name] ?? 'character', number, name: '', state, said: {}, look: {} };
    this.styles.push(style);
    groups.atEnd(() => {
      const own = nameOf(style.name);
      const usual = style.kind === 'paragraph' ? nameOfLevel(own) : undefined;
      // Some programs leave it to the name that a style is one of headings.
      const outline = usual?.startsWith('heading') ? { outlinelevel: Number(usual.at(-1)) - 1 } : {};
      const { state } = groups;
      // Which letters its last words are for says nothing of the text.
      const said = { ...state.text, dbch: 0 };
      const ended = { ...state, text: { ...usualFont, ...said }, paragraph: { ...outline, ...state.paragraph } };
      Object.assign(style, { name: usual ?? own, state: ended, said });
      if (style.kind === 'table') style.row = groups.row;
    });
  }

  /**
   * Styles say all about themselves, and so does text. Some programs leave out what the style says too on which another is
   * based: here it is added.
   */
  inheritStyles(): void {
    const known = new Map<number, NamedStyle>();
    // Of several with one number, the first counts.
    for (const style of this.styles.toReversed()) if (style.kind === 'paragraph') known.set(style.number, style);
    const whole = new Map<number, State>();
    const wholeOf = (style: NamedStyle): State => {
      const { number, state, said, look } = style;
      const done = whole.get(number);
      if (done) return done;
      // No style stands on itself.
      whole.set(number, state);
      const base = look['sbasedon'] === undefined ? undefined : known.get(look['sbasedon']);
      if (base) {
        const { text, paragraph, tabs, borders } = wholeOf(base);
        const isAligned = alignments.some((word) => state.paragraph[word]);
        const inherited = Object.entries(paragraph).filter(([word]) => !(isAligned && alignments.includes(word)));
        Object.assign(state, {
          text: { ...text, ...said },
          paragraph: { ...Object.fromEntries(inherited), ...state.paragraph },
          tabs: state.tabs.length > 0 ? state.tabs : tabs,
          borders: { ...borders, ...state.borders },
        });
      }
      return state;
    };
    for (const style of known.values()) wholeOf(style);
    this.inherited = whole;
  }

  /**
   * Such programs also add the indent of a list to that of the style, which they show without the latter. Where a paragraph
   * has an indent of its own, that follows the sum.
   */
  indented(state: State): State {
    const { s = 0, ls = 0, ilvl = 0, li, indentsOfList } = state.paragraph;
    const ofStyle = this.inherited?.get(s)?.paragraph['li'];
    const list = this.overrides.get(ls);
    const level = list === undefined ? undefined : this.lists.get(list)?.[ilvl]?.state.paragraph;
    if (!ofStyle || !level || indentsOfList !== 1 || li !== ofStyle + (level['li'] ?? 0)) return state;
    const { li: left = 0, fi = 0 } = level;
    return { ...state, paragraph: { ...state.paragraph, li: left, lin: left, fi } };
  }

  private onList(name: string, value: number): boolean {
    const { groups } = this;
    const { state } = groups;
    const level = this.listLevels.at(-1);
    if (name === 'list') this.listLevels = [];
    else if (name === 'listoverride') {
      this.listLevels = [];
      this.ownLevel = [];
    } else if (name === 'lfolevel') {
      const own: OwnLevel = {};
      this.ownLevel.push(own);
      const before = this.listLevels.length;
      groups.atEnd(() => {
        own.level = this.listLevels[before];
      });
    } else if (name === 'listlevel') {
      const own: ListLevel = {
        format: 0,
        start: 1,
        follow: 0,
        side: 0,
        isPlain: false,
        goesOn: false,
        text: '',
        state,
      };
      this.listLevels.push(own);
      Object.assign(state, { text: {}, paragraph: {} });
      groups.atEnd(() => {
        own.state = { ...groups.state };
      });
    } else if (name === 'levelnfc' || name === 'levelnfcn') {
      if (level) level.format = value;
    } else if (name === 'levelstartat') {
      const own = this.ownLevel.at(-1);
      if (level) level.start = value;
      else if (own && state.destination === 'listoverridetable') own.start = value;
    } else if (name === 'leveljc' || name === 'leveljcn') {
      if (level) level.side = value;
    } else if (name === 'levelpicture') {
      if (level) level.picture = value;
    } else if (name === 'levellegal') {
      if (level) level.isPlain = value !== 0;
    } else if (name === 'levelnorestart') {
      if (level) level.goesOn = value !== 0;
    } else if (name === 'levelfollow') {
      if (level) level.follow = value;
    } else if (name === 'listid') {
      this.listId = value;
      if (state.destination === 'listtable') this.lists.set(value, this.listLevels);
    } else if (name === 'ls' && state.destination === 'listoverridetable') {
      this.overrides.set(value, this.listId);
      if (this.ownLevel.length) this.ownLevels.set(value, this.ownLevel);
    } else return false;
    return true;
  }
}
