/** What a field is called in the file: a dot parts the names of fields within fields. */
export const nameInFile = (name: string): string => name.trim().replaceAll('.', '_') || 'Field';

/** The name of the outermost field. */
const topOf = (name: string): string => name.split('.', 1)[0]!;

const calledField = /(getField\s*\(\s*)("[^"\\]*"|'[^'\\]*')/g;
const summedFields = /(AFSimple_Calculate\s*\(\s*(?:"\w*"|'\w*')\s*,)([^;]*)/g;
const quotedNames = /(["'])([^"'\\]*)\1/g;

/** A script that speaks of fields by other names. */
export function renameInScript(script: string, nameOf: (name: string) => string): string {
  const rename = (_all: string, call: string, names: string): string =>
    call +
    names.replace(
      quotedNames,
      (_quoted, mark: string, list: string) =>
        mark + list.replace(/[^\s,](?:[^,]*[^\s,])?/g, (name) => nameOf(name)) + mark,
    );
  return script.replace(calledField, rename).replace(summedFields, rename);
}

/** Fields with one name show one value. Where pages of several files come together, each file keeps its own values. */
export class FieldNames {
  private readonly names = new Map<string, string>();
  private readonly taken = new Set<string>();

  /**
   * What a field of a file is called, by the number of the file: otherwise than there where an earlier file has the name. Fields
   * within others stay together.
   */
  nameOf(file: number, name: string): string {
    const top = topOf(name);
    const key = `${file} ${top}`;
    let own = this.names.get(key);
    if (own === undefined) {
      own = top;
      for (let count = 2; this.taken.has(own); count++) own = `${top}_${count}`;
      this.names.set(key, own);
      this.taken.add(own);
    }
    return own + name.slice(top.length);
  }
}
