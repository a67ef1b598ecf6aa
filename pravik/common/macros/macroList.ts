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

/** The macros in the text that a document keeps. A text that nobody can read has none. */
export function parseMacros(text: string): MacroList {
  let data: Partial<Record<keyof MacroList, unknown>> | null = null;
  try {
    data = JSON.parse(text);
  } catch {
    // Other programs may write what they like.
  }
  const entries: unknown[] = Array.isArray(data?.macrosArray) ? data.macrosArray : [];
  const macrosArray = entries.flatMap((entry): Macro[] => {
    const { guid, name, autostart, value } = (entry ?? {}) as Partial<Record<keyof Macro, unknown>>;
    if (typeof value !== 'string') return [];
    return [{ guid: textOf(guid), name: textOf(name), autostart: autostart === true, value }];
  });
  const current = data?.current;
  return { macrosArray, current: Number.isInteger(current) ? Number(current) : -1 };
}
