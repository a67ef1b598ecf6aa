import { named } from '#pravik/common/base/named.ts';
import { type Formatting, KnownFormattings, nothing, plainParagraph, type State } from './state.ts';
import { alignments, leaders, paragraphWords, tabKinds, textWords, toggles } from './words.ts';

/** The reader of the groups whose text looks so. */
interface Groups {
  readonly state: State;
  readonly document: Formatting;
  /** What text has from its style, where it leaves that out. */
  inheritedFrom(style: number): State | undefined;
}

/** The words for kinds of letters that have fonts of their own: those of Arabic and others, and of East Asia. */
const scripts = new Set(['fcs', 'loch', 'hich', 'dbch']);
const easternWords: Readonly<Record<string, string>> = named({ afs: 'dbfs', ab: 'dbb', ai: 'dbi' });

/** How far letters are raised where a file does not say it, in halves of a point. */
const usualRaise = 6;

/** Reads how text and paragraphs look. */
export class LookReader {
  private readonly formattings = new KnownFormattings();
  private tab = { kind: 'left', leader: '' };
  private script = 'fcs';
  /** Styles of older programs don't: what those say behind `dbch` is meant for Arabic and others, too. */
  private doStylesNameSides = false;

  constructor(private readonly groups: Groups) {}

  say(kind: 'text' | 'paragraph', word: string, value: number, state = this.groups.state): void {
    state[kind] = this.formattings.with(state[kind], word, value);
  }

  onWord(name: string, value: number | null): boolean {
    return this.onTextWord(name, value) || this.onParagraphWord(name, value);
  }

  private get plainText(): Formatting {
    const { deff } = this.groups.document;
    return deff === undefined ? nothing : this.formattings.with(nothing, 'f', deff);
  }

  private startStyle(number: number): void {
    const { state } = this.groups;
    const style = this.groups.inheritedFrom(number);
    if (style && state.text === this.plainText) state.text = style.text;
    if (style)
      state.paragraph = this.formattings.change(state.paragraph, `of s${number}`, () => ({
        ...style.paragraph,
        ...state.paragraph,
      }));
    this.say('paragraph', 's', number);
  }

  private onTextWord(name: string, value: number | null): boolean {
    const { state } = this.groups;
    const say = (word: string, said: number): void => this.say('text', word, said);
    if (name === 'plain') state.text = this.plainText;
    else if (toggles.has(name)) say(name, value ?? 1);
    else if (name === 'ulnone')
      state.text = this.formattings.change(state.text, name, () =>
        Object.fromEntries(Object.entries(state.text).filter(([word]) => !word.startsWith('ul'))),
      );
    else if (name === 'nosupersub') {
      say('super', 0);
      say('sub', 0);
    } else if (name === 'ltrch' || name === 'rtlch') {
      say('rtlch', name === 'rtlch' ? (value ?? 1) : 0);
      this.script = 'fcs';
      if (state.destination === 'style') this.doStylesNameSides = true;
    } else if (name === 'up' || name === 'dn') say(name, value ?? usualRaise);
    // Older programs count quarters of a point.
    else if (name === 'expnd') say('expndtw', (value ?? 0) * 5);
    else if (scripts.has(name)) {
      this.script = name;
      if (name === 'dbch' || state.text['dbch']) say('dbch', name === 'dbch' ? 1 : 0);
    }
    // Letters of East Asia may have a look of their own.
    else if (this.script === 'dbch' && this.doStylesNameSides && easternWords[name])
      say(easternWords[name], value ?? 1);
    // The font of other letters than those that follow: which they are stands before it.
    else if (name === 'af' && this.script !== 'fcs') {
      if (this.script === 'dbch') say('dbf', value ?? 0);
    } else if (textWords.has(name)) say(name, value ?? 1);
    else return false;
    return true;
  }

  private onParagraphWord(name: string, value: number | null): boolean {
    const { state } = this.groups;
    if (name === 'pard') Object.assign(state, plainParagraph);
    else if (alignments.includes(name)) {
      for (const word of alignments) if (state.paragraph[word]) this.say('paragraph', word, 0);
      this.say('paragraph', name, 1);
    } else if (name === 's') this.startStyle(value ?? 1);
    else if (name === 'ltrpar') this.say('paragraph', 'rtlpar', 0);
    else if (paragraphWords.has(name)) {
      this.say('paragraph', name, value ?? 1);
      if (name === 'ls') this.say('paragraph', 'indentsOfList', 0);
      else if (name === 'li' && state.paragraph['ls'])
        this.say('paragraph', 'indentsOfList', (state.paragraph['indentsOfList'] ?? 0) + 1);
    } else if (tabKinds[name]) this.tab.kind = tabKinds[name];
    else if (leaders[name]) this.tab.leader = leaders[name];
    else if ((name === 'tx' || name === 'tb') && value !== null) {
      const kind = name === 'tb' ? 'bar' : this.tab.kind;
      state.tabs = [...state.tabs, { place: value, ...this.tab, kind }];
      this.tab = { kind: 'left', leader: '' };
    } else return false;
    return true;
  }
}
