type Folder = Map<string, Folder | Uint8Array>;

/** What the converter and its callers ask of a file system. Paths are absolute, with "/" between names. */
export interface ConverterFileSystem {
  exists(path: string): boolean;
  isFolder(path: string): boolean;
  /** The names in a folder, in the order in which they were made. */
  list(path: string): string[];
  /** The bytes of a file as they are kept: whoever wants to change them takes a copy. */
  read(path: string): Uint8Array;
  /** Writes a file into a folder that is there. The bytes are kept, not copied. */
  write(path: string, bytes: Uint8Array): void;
  /** Removes a file. */
  remove(path: string): void;
  /** Makes a folder with all that lead to it; one that is there already stays as it is. */
  makeFolder(path: string): void;
  /** Removes an empty folder. */
  removeFolder(path: string): void;
}

function namesOf(path: string): string[] {
  const names = path.split('/').filter((name) => name !== '' && name !== '.');
  if (!path.startsWith('/') || names.includes('..')) throw new Error(`bad path: ${path}`);
  return names;
}

/** A file system in memory. */
export class MemoryFileSystem implements ConverterFileSystem {
  private readonly root: Folder = new Map();

  private find(names: readonly string[]): Folder | Uint8Array | undefined {
    let found: Folder | Uint8Array | undefined = this.root;
    for (const name of names) {
      if (!(found instanceof Map)) return undefined;
      found = found.get(name);
    }
    return found;
  }

  private folder(path: string, names: readonly string[]): Folder {
    const found = this.find(names);
    if (!(found instanceof Map)) throw new Error(`no such folder: ${path}`);
    return found;
  }

  exists(path: string): boolean {
    return this.find(namesOf(path)) !== undefined;
  }

  isFolder(path: string): boolean {
    return this.find(namesOf(path)) instanceof Map;
  }

  list(path: string): string[] {
    return [...this.folder(path, namesOf(path)).keys()];
  }

  read(path: string): Uint8Array {
    const found = this.find(namesOf(path));
    if (!(found instanceof Uint8Array)) throw new Error(`no such file: ${path}`);
    return found;
  }

  write(path: string, bytes: Uint8Array): void {
    const names = namesOf(path);
    const name = names.pop();
    const folder = this.folder(path, names);
    if (name === undefined || folder.get(name) instanceof Map) throw new Error(`not a file: ${path}`);
    folder.set(name, bytes);
  }

  remove(path: string): void {
    this.read(path);
    const names = namesOf(path);
    const name = names.pop()!;
    this.folder(path, names).delete(name);
  }

  makeFolder(path: string): void {
    let folder = this.root;
    for (const name of namesOf(path)) {
      const found = folder.get(name) ?? new Map();
      if (!(found instanceof Map)) throw new Error(`a file is in the way: ${path}`);
      folder.set(name, found);
      folder = found;
    }
  }

  removeFolder(path: string): void {
    const names = namesOf(path);
    const folder = this.folder(path, names);
    const name = names.pop();
    if (name === undefined || folder.size > 0) throw new Error(`the folder is not empty: ${path}`);
    this.folder(path, names).delete(name);
  }
}
