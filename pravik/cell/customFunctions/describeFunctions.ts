/** What a function says of a parameter. */
export interface DescribedParameter {
  readonly name: string;
  readonly type: string;
  readonly isOptional: boolean;
  readonly defaultValue?: number | string | boolean;
}
export interface FunctionDescription {
  readonly text: string;
  readonly params: readonly DescribedParameter[];
  /** The kind of the result, if the function says one. */
  readonly returns: string;
  /** What people call the function, by their language: "@localname {de} Summe". */
  readonly localNames?: ReadonlyMap<string, string>;
}

/**
 * The comment part can't run past its first end mark, so a function gets only the comment that
 * stands directly before it.
 */
const described = /\/\*\*((?:(?!\*\/)[\s\S])*)\*\/\s*(?:async\s+)?function\s*\*?\s*([\w$]+)/g;
/**
 * The groups are the type, the name in brackets, its default, and the name without brackets.
 */
const parameter = /^@param\s*(?:\{([^}]*)\})?\s*(?:\[\s*([\w$]+)\s*(?:=\s*([^\]]*))?\]|([\w$]+))/;
const result = /^@returns?\s*\{([^}]*)\}/;
/**
 * Only two letters of the language count: {de-DE} gives "de".
 */
const localName = /^@localname\s*\{\s*([a-z]{2})[^}]*\}\s*([\p{L}_][\p{L}\p{M}\p{N}_.]*)/iu;

function readValue(text: string): number | string | boolean {
  const plain = text.trim();
  if (plain === 'true' || plain === 'false') return plain === 'true';
  // Number('') is 0, so empty text has to be kept out here. "0.5" becomes the number 0.5, while a
  // quoted "0.5" stays text.
  if (plain !== '' && Number.isFinite(Number(plain))) return Number(plain);
  return plain.replace(/^(["'])(.*)\1$/, '$2');
}

/** What the comments of a script say of its functions, by their names in capital letters. */
export function describeFunctions(script: string): Map<string, FunctionDescription> {
  const found = new Map<string, FunctionDescription>();
  for (const [, comment, name] of script.matchAll(described)) {
    const lines = comment!.split('\n').map((line) => line.replace(/^\s*\*?\s*/, '').trim());
    if (!lines.some((line) => line.startsWith('@customfunction'))) continue;
    const firstTag = lines.findIndex((line) => line.startsWith('@'));
    const params = lines.flatMap((line): DescribedParameter[] => {
      const [, type = '', optional, value, plain] = parameter.exec(line) ?? [];
      const own = optional ?? plain;
      // Lines that are no parameters match nothing and drop out here.
      if (!own) return [];
      const isOptional = optional !== undefined;
      // An empty default, as in [share=], spreads an empty string and so adds no defaultValue.
      return [{ name: own, type: type.trim(), isOptional, ...(value && { defaultValue: readValue(value) }) }];
    });
    const returns = lines.map((line) => result.exec(line)?.[1]?.trim()).find(Boolean) ?? '';
    const text = lines.slice(0, firstTag).filter(Boolean).join(' ');
    const localNames = new Map(
      lines.flatMap((line): [string, string][] => {
        const [, language, local] = localName.exec(line) ?? [];
        return language && local ? [[language.toLowerCase(), local.toUpperCase()]] : [];
      }),
    );
    // Names that differ only in case share one entry, and the later function replaces the earlier.
    found.set(name!.toUpperCase(), { text, params, returns, ...(localNames.size > 0 && { localNames }) });
  }
  return found;
}
