/** What a field is called in the file: a dot parts the names of fields within fields. */
export const nameInFile = (name: string): string => name.trim().replaceAll('.', '_') || 'Field';

/** Fields with one name show one value. Where pages of several files come together, each file keeps its own values. */
export class FieldNames {
  private readonly names = new Map<string, string>();
  private readonly taken = new Set<string>();

  /** What a field of a file is called, by the number of the file: otherwise than there where an earlier file has the name. */
  nameOf(file: number, name: string): string {
    const key = `${file} ${name}`;
    let own = this.names.get(key);
    if (own !== undefined) return own;
    own = name;
    for (let count = 2; this.taken.has(own); count++) own = `${name}_${count}`;
    this.names.set(key, own);
    this.taken.add(own);
    return own;
  }
}
