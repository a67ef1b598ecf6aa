import type { Token } from './tokens.ts';

const words = (text: string): readonly string[] => text.trim().split(/\s+/);

/** The tables at the head of a file, and what it says of itself. */
const heads = words('fonttbl colortbl stylesheet listtable listoverridetable info');
const runningTexts = words(`
  header headerl headerr headerf footer footerl footerr footerf ftnsep ftnsepc ftncn aftnsep aftnsepc aftncn
`);
/** Groups that belong to the document as a whole: none lies within another. */
const ofDocument = [
  ...heads,
  ...runningTexts,
  ...words('rsidtbl latentstyles themedata datastore colorschememapping xmlnstbl revtbl pnseclvl'),
];
/** Words that stand in lines of text, and between them. */
const ofLines = words('par sectd trowd cell row paperw');

interface Limit {
  /** Whether the groups hold lines of text. */
  readonly isText: boolean;
  /** What they never hold: where it comes all the same, they lack their end. */
  readonly never: ReadonlySet<string>;
}
const limits = new Map<string, Limit>();
function limit(
  groups: readonly string[],
  isText: boolean,
  never: readonly string[],
  others: readonly string[] = ofDocument,
): void {
  const own = { isText, never: new Set([...never, ...others]) };
  for (const name of groups) limits.set(name, own);
}
limit(
  words(`
    fonttbl colortbl info rsidtbl generator formatConverter latentstyles themedata datastore colorschememapping xmlnstbl mmathPr pict
    wgrffmtfilter revtbl filetbl pgptbl pgdscno hyphen objdata objclass objname bkmkstart bkmkend
  `),
  false,
  [...ofLines, 'pard', 'plain', 'ltrch', 'rtlch'],
);
// Words that format text stand in them, and no text.
limit(words('stylesheet listtable listoverridetable pnseclvl defchp defpap'), false, ofLines);
limit(words('shp shpinst sp picprop object'), false, [...ofLines, 'pard']);
limit(words('listtext pntext'), false, [...ofLines, 'ls', 'ilvl']);
limit([...runningTexts, 'footnote', 'annotation'], true, words('sectd paperw'));
// Some programs describe whole pages there, with what stands at their top and bottom.
limit(['pgdsctbl'], false, words('sectd paperw'), heads);

/** Mails have their web page beside their text: each of its tags stands in a group of its own, which holds no other. */
const pageTags = words('htmltag mhtmltag');
limit(
  pageTags,
  false,
  words(`
    sectd trowd cell row paperw pard plain ltrch rtlch htmlrtf b i ul strike f fs cf lang field fldinst fldrslt pict listtext
    pntext htmltag mhtmltag
  `),
);

/** Groups with lines of text, whatever stands around them. */
const texts = new Set(words('shptxt dptxbxtext shprslt nonshppict nonesttables result txfieldtext'));

/** Words that come only as the first of a group. */
const startsGroup = new Set([...heads, ...runningTexts, ...words('shp footnote listtext pntext')]);
/** Styles: some programs put a star before them in the middle of a group. */
const styleWords = new Set(['cs', 'ds', 'ts']);

/** So many groups with limits lie within each other at most, or a damaged file would take too long. Real ones have two or three. */
const mostLimits = 50;

interface Group {
  /** The place of the field's instruction that it lies in; −1 where there is none. */
  readonly instruction: number;
  readonly isText: boolean;
  /** A line has ended in it. */
  hasLines: boolean;
  /** Those that hold for it, of its own and of the groups around it, with the places of these. */
  readonly limits: readonly (readonly [place: number, never: ReadonlySet<string>])[];
  /** Of the tag of a page, what stands behind its end: text, where the group lacks its own. */
  readonly behindTag: Token[] | undefined;
}
const noGroup: Group = { instruction: -1, isText: true, hasLines: false, limits: [], behindTag: undefined };

const tagEnd = 0x3e;
function noteBehindTag(behind: Token[], token: Token): void {
  const end = token.kind === 'letters' ? token.codes.lastIndexOf(tagEnd) : -1;
  if (end >= 0) behind.length = 0;
  behind.push(token.kind === 'letters' ? { kind: 'letters', codes: token.codes.subarray(end + 1) } : token);
}

const hasLetters = (token: Token): boolean => token.kind === 'letters' && token.codes.some((code) => code > 32);

/**
 * The groups of a file, mended where its braces don't fit: one begins where something comes that only begins groups, and
 * ends where something comes that it never holds. Only the last brace ends the whole.
 */
class GroupMender {
  private readonly open: Group[] = [];
  /** The beginning of a group whose name has not come yet, or a star. */
  private held: Token[] = [];
  private isEnded = false;
  /** What stands behind the end: programs and servers leave letters there. They are text only where something else follows. */
  private rest: Token[] = [];
  /** The file goes on behind what seemed to be the end. */
  private goesOn = false;

  constructor(private readonly onFault: () => void) {}

  *mend(tokens: Iterable<Token>): Generator<Token> {
    for (const token of tokens) {
      const name = token.kind === 'word' ? token.name : '';
      if (name === '*') {
        this.held.push(token);
        continue;
      }
      if (this.isEnded && (token.kind === 'letters' || token.kind === 'hole')) {
        this.rest.push(token);
        continue;
      }
      if (this.isEnded && (token.kind !== 'close' || this.rest.some(hasLetters))) {
        // A brace before it has lost its fellow.
        this.isEnded = false;
        this.goesOn = true;
        this.onFault();
        yield* this.rest;
        this.rest = [];
      }
      if (this.held.length > 0 || startsGroup.has(name)) yield* this.begin(name);
      else if (name && this.top.limits.length > 0) yield* this.endBefore(name);
      if (token.kind === 'open') this.held.push(token);
      else if (token.kind !== 'close') {
        // Nobody reads the page.
        if (this.top.behindTag && !pageTags.includes(name)) noteBehindTag(this.top.behindTag, token);
        else yield token;
      } else if (this.open.length > 1) {
        this.open.pop();
        yield token;
      } else if (this.isEnded) this.onFault();
      else this.isEnded = true;
    }
    yield* this.held;
    if (this.isEnded || this.goesOn) yield { kind: 'close' };
  }

  private get top(): Group {
    return this.open.at(-1) ?? noGroup;
  }

  private *begin(word: string): Generator<Token> {
    const held = this.held;
    this.held = [];
    const name = word.startsWith('pnseclvl') ? 'pnseclvl' : word.replace(/^hyphen\d*$/, 'hyphen');
    yield* this.endBefore(name);
    if (held[0]?.kind !== 'open') {
      if (!this.top.isText || styleWords.has(word)) {
        yield* held;
        return;
      }
      // Its brace is lost, and all that follows would be something else.
      this.onFault();
      held.unshift({ kind: 'open' });
    }
    const { open, top } = this;
    const own = limits.get(name);
    const isLimited = own && top.limits.length < mostLimits;
    open.push({
      instruction: name === 'fldinst' ? open.length : name === 'field' ? -1 : top.instruction,
      hasLines: false,
      isText: own?.isText ?? (top.isText || texts.has(name)),
      limits: isLimited ? [...top.limits, [open.length, own.never]] : texts.has(name) ? [] : top.limits,
      behindTag: pageTags.includes(name) ? [] : undefined,
    });
    yield* held;
  }

  private *endBefore(name: string): Generator<Token> {
    const { open } = this;
    // Some programs begin a header like a section.
    const isOver = (group: Group): boolean => name !== 'sectd' || !group.isText || group.hasLines;
    let place = this.top.limits.find(([at, never]) => never.has(name) && isOver(open[at]!))?.[0];
    if (name === 'par') for (const [at] of this.top.limits) open[at]!.hasLines = true;
    // What a field shows stands beside its instruction.
    if (name === 'fldrslt' && this.top.instruction >= 0) place = this.top.instruction;
    if (place === undefined) return;
    this.onFault();
    const text: Token[] = [];
    while (open.length > place) {
      text.unshift(...(open.pop()!.behindTag ?? []));
      yield { kind: 'close' };
    }
    yield* text;
  }
}

export const mendGroups = (tokens: Iterable<Token>, onFault: () => void): Generator<Token> =>
  new GroupMender(onFault).mend(tokens);
