// Fields say how they are formatted and checked by small scripts, each a call of a standard function. These calls are read
// here; scripts are never run.

export type Argument = string | number | boolean | undefined | readonly Argument[];

export interface ScriptCall {
  readonly name: string;
  readonly values: readonly Argument[];
}

/**
 * Matches the empty string too, so taking it succeeds even where there is nothing to skip.
 */
export const blank = /(?:\s|;|\/\/[^\n]*|\/\*[\s\S]*?\*\/)*/y;
const callStart = /(AF[A-Za-z_]+)\s*\(\s*/y;
const listStart = /(?:new\s+Array\s*\(|\[)\s*/y;
const listEnd = /\s*[)\]]\s*/y;
const comma = /\s*,\s*/y;
const number = /[-+]?(?:\d+\.?\d*|\.\d+)(?:[eE][-+]?\d+)?/y;
const word = /(?:true|false|null|undefined)\b/y;
const quoted = /"((?:[^"\\\r\n]|\\[\s\S])*)"|'((?:[^'\\\r\n]|\\[\s\S])*)'/y;
const escaped = /\\(?:u([0-9a-fA-F]{4})|x([0-9a-fA-F]{2})|([\s\S]))/g;
/**
 * A backslash before a line feed continues the text on the next line and leaves nothing behind.
 */
const escapes: Readonly<Record<string, string | undefined>> = { n: '\n', r: '\r', t: '\t', b: '\b', f: '\f', '\n': '' };
/** Lists in lists: no standard function has more. */
const deepest = 2;
/**
 * The words null and undefined are missing here, so both are read as undefined.
 */
const words: Readonly<Record<string, Argument>> = { true: true, false: false };

/** Reads a script part by part. */
export class ScriptReader {
  private at = 0;

  constructor(private readonly script: string) {}

  /**
   * The patterns are shared by all readers, so lastIndex is set anew before each use. They need
   * the sticky flag: without it a match could begin further on and skip text unnoticed. A failed
   * match leaves the position alone, so callers can try one pattern after another.
   */
  take(pattern: RegExp): RegExpExecArray | null {
    pattern.lastIndex = this.at;
    const found = pattern.exec(this.script);
    if (found) this.at = pattern.lastIndex;
    return found;
  }
  readText(): string | null {
    const text = this.take(quoted);
    if (!text) return null;
    return (text[1] ?? text[2] ?? '').replace(escaped, (_all, unit, byte, sign) =>
      sign === undefined ? String.fromCharCode(Number.parseInt(unit ?? byte, 16)) : (escapes[sign] ?? sign),
    );
  }
  readNumber(): number | null {
    const digits = this.take(number);
    // Zero is a valid result, so callers have to compare with null.
    return digits && Number(digits[0]);
  }
  get isAtEnd(): boolean {
    return this.at >= this.script.length;
  }
}

/** Reads the calls that a script consists of; null where it does anything else. */
export function readCalls(script: string): ScriptCall[] | null {
  const reader = new ScriptReader(script);
  const readList = (depth = 0): Argument[] | null => {
    const values: Argument[] = [];
    if (reader.take(listEnd)) return values;
    do {
      const value = readValue(depth);
      if (!value) return null;
      values.push(value.value);
    } while (reader.take(comma));
    return reader.take(listEnd) ? values : null;
  };
  // The wrapping object tells a value of undefined, which is valid, from null for a failure.
  const readValue = (depth: number): { value: Argument } | null => {
    const plain = reader.readText() ?? reader.readNumber();
    if (plain !== null) return { value: plain };
    const known = reader.take(word);
    if (known) return { value: words[known[0]] };
    // Arguments of a call have depth 0, so [[1]] is read and [[[1]]] is refused. This also bounds
    // the recursion.
    if (depth >= deepest || !reader.take(listStart)) return null;
    const list = readList(depth + 1);
    return list && { value: list };
  };
  const calls: ScriptCall[] = [];
  reader.take(blank);
  while (!reader.isAtEnd) {
    const start = reader.take(callStart);
    const values = start && readList();
    if (!start || !values) return null;
    calls.push({ name: start[1]!, values });
    reader.take(blank);
  }
  // An empty script, or one of comments alone, gives an empty list and not null.
  return calls;
}
