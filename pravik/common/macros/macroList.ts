// Macros are scripts that a document carries along, as one text: JSON with the scripts and which of them was shown last.

export interface Macro {
  guid: string;
  name: string;
  /** Whether the macro asks to run when the document is opened. */
  autostart: boolean;
  value: string;
}

export interface MacroList {
  macrosArray: Macro[];
  /** The place of the macro that was shown last; -1 for none. */
  current: number;
}

const textOf = (value: unknown): string => (typeof value === 'string' ? value : '');

function readList(text: string): Partial<Record<keyof MacroList, unknown>> | null {
  try {
    return JSON.parse(text);
  } catch {
    // Other programs may write what they like.
    return null;
  }
}

/** Whether a text is a list of macros, and nothing of it would get lost: it takes the place of all that a document has. */
export function isMacroList(text: string): boolean {
  const entries = readList(text)?.macrosArray;
  return Array.isArray(entries) && parseMacros(text).macrosArray.length === entries.length;
}

/** The macros in the text that a document keeps. A text that nobody can read has none. */
export function parseMacros(text: string): MacroList {
  const data = readList(text);
  const entries: unknown[] = Array.isArray(data?.macrosArray) ? data.macrosArray : [];
  const macrosArray = entries.flatMap((entry): Macro[] => {
    const { guid, name, autostart, value } = (entry ?? {}) as Partial<Record<keyof Macro, unknown>>;
    if (typeof value !== 'string') return [];
    return [{ guid: textOf(guid), name: textOf(name), autostart: autostart === true, value }];
  });
  const current = data?.current;
  return { macrosArray, current: Number.isInteger(current) ? Number(current) : -1 };
}
