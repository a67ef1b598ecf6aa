// Writes the container of older office files, in which encrypted ones lie, too.

/** A folder with its streams and folders, by their names. */
export interface CompoundFolder {
  /**
   * An Uint8Array is a stream, anything else a folder. A name has room for 31 letters and the zero
   * behind them.
   */
  readonly [name: string]: Uint8Array | CompoundFolder;
}

const sectorSize = 512;
const numbersPerSector = sectorSize / 4;
const entrySize = 128;
const smallSectorSize = 64;
/** Shorter streams lie together in one. */
const smallStreamLimit = 4096;
/** So many sectors of the table of chains are named in the header; further ones in sectors of their own. */
const tablesInHeader = 109;

/**
 * These four stand in the table of chains where no next sector is named; `free` also means "no
 * entry" in the directory.
 */
const free = 0xffff_ffff;
const endOfChain = 0xffff_fffe;
const tableSector = 0xffff_fffd;
const tableListSector = 0xffff_fffc;

const Kind = { folder: 1, stream: 2, root: 5 } as const;
const [red, black] = [0, 1];

/**
 * `left`, `right` and `child` are places in the list of entries. `first` counts sectors of 512
 * bytes, but for streams below the limit it counts sectors of 64 bytes within the content of the
 * root.
 */
interface Entry {
  readonly name: string;
  readonly kind: number;
  readonly content: Uint8Array;
  left: number;
  right: number;
  child: number;
  color: number;
  first: number;
  length: number;
}

/** Names are in the order of their lengths, then of their capital letters. */
function byName(one: string, other: string): number {
  // VBA comes before PROJECT, as three letters are fewer than seven. Programs search the tree by
  // this order, so another one would hide streams from them.
  const [first, second] = [one.toUpperCase(), other.toUpperCase()];
  return first.length - second.length || (first < second ? -1 : 1);
}

/** The entries of all folders; those of one folder form a balanced tree, red where its last row is not full. */
function directoryOf(root: CompoundFolder): Entry[] {
  const entries: Entry[] = [];
  const add = (name: string, kind: number, content: Uint8Array): number =>
    entries.push({
      name,
      kind,
      content,
      left: free,
      right: free,
      child: free,
      color: black,
      first: kind === Kind.stream ? endOfChain : 0,
      length: content.length,
    }) - 1;
  const fill = (owner: number, folder: CompoundFolder): void => {
    const names = Object.keys(folder).sort(byName);
    // With four names this is 2: rows 0 and 1 are full, and the fourth name stands alone in row 2
    // and is red. With three names no entry is red. So each way down passes equally many black
    // entries.
    const fullRows = Math.floor(Math.log2(names.length + 1));
    // A folder adds all that it holds before its next neighbour is added, so the places of one
    // folder need not follow one another and are kept here.
    const places = names.map((name) => {
      const item = folder[name]!;
      if (item instanceof Uint8Array) return add(name, Kind.stream, item);
      const place = add(name, Kind.folder, new Uint8Array());
      fill(place, item);
      return place;
    });
    const tree = (from: number, to: number, row: number): number => {
      if (from >= to) return free;
      const middle = (from + to) >> 1;
      const entry = entries[places[middle]!]!;
      entry.left = tree(from, middle, row + 1);
      entry.right = tree(middle + 1, to, row + 1);
      if (row >= fullRows) entry.color = red;
      return places[middle]!;
    };
    entries[owner]!.child = tree(0, places.length, 0);
  };
  // The root must be added first: its place is 0, and the writer takes the first entry for it.
  fill(add('Root Entry', Kind.root, new Uint8Array()), root);
  return entries;
}

const sectorsOf = (bytes: number): number => Math.ceil(bytes / sectorSize);

/** The class of the program that has made the whole is told in hexadecimal digits. */
export function writeCompoundFile(root: CompoundFolder, classId = ''): Uint8Array<ArrayBuffer> {
  const entries = directoryOf(root);
  const next: number[] = [];
  // Sectors of a chain always lie in a row, which lets the contents be written in one piece later.
  // Three sectors added to a table of five numbers give 6, 7 and the end, and the chain begins at
  // 5.
  const chain = (table: number[], count: number): number => {
    const first = table.length;
    for (let place = 1; place <= count; place++) table.push(place === count ? endOfChain : first + place);
    return count > 0 ? first : endOfChain;
  };
  const streams = entries.filter(({ kind }) => kind === Kind.stream);
  const small = streams.filter(({ length }) => length < smallStreamLimit);
  const smallNext: number[] = [];
  // A stream of 100 bytes takes two small sectors. An empty one takes none and begins with the end
  // of a chain.
  for (const entry of small) entry.first = chain(smallNext, Math.ceil(entry.length / smallSectorSize));

  // The order of these calls is the order of the sectors in the file: directory, table of small
  // chains, small streams, then each large stream.
  const directory = chain(next, sectorsOf(entries.length * entrySize));
  const smallTable = chain(next, sectorsOf(smallNext.length * 4));
  const [top] = entries as [Entry];
  // The content of the root is all small sectors together, so its length is known only when each
  // small stream has its chain.
  top.length = smallNext.length * smallSectorSize;
  top.first = chain(next, sectorsOf(top.length));
  for (const entry of streams) if (entry.length >= smallStreamLimit) entry.first = chain(next, sectorsOf(entry.length));

  // The table has places for its own sectors, too.
  let [tables, lists] = [0, 0];
  // More sectors for the table can make the table itself longer, so this repeats until nothing
  // changes. With 128 sectors in use, one table sector is wanted first, then two, as 129 numbers
  // don't fit into one; two are enough for 130.
  for (;;) {
    const wanted = Math.ceil((next.length + tables + lists) / numbersPerSector);
    const wantedLists = Math.ceil(Math.max(0, wanted - tablesInHeader) / (numbersPerSector - 1));
    if (wanted === tables && wantedLists === lists) break;
    [tables, lists] = [wanted, wantedLists];
  }
  const firstTable = next.length;
  const firstList = firstTable + tables;
  for (let place = 0; place < tables; place++) next.push(tableSector);
  for (let place = 0; place < lists; place++) next.push(tableListSector);

  // By now `next` has one number for each sector; the header takes one more.
  const file = new Uint8Array((next.length + 1) * sectorSize);
  const view = new DataView(file.buffer);
  const placeOf = (sector: number): number => (sector + 1) * sectorSize;
  const writeNumbers = (sector: number, numbers: readonly number[], count: number): void => {
    for (let place = 0; place < count; place++)
      view.setUint32(placeOf(sector) + 4 * place, numbers[place] ?? free, true);
  };

  file.set([0xd0, 0xcf, 0x11, 0xe0, 0xa1, 0xb1, 0x1a, 0xe1]);
  for (const [at, value] of [
    [24, 0x3e],
    [26, 3],
    [28, 0xfffe],
    [30, Math.log2(sectorSize)],
    [32, Math.log2(smallSectorSize)],
  ] as const)
    view.setUint16(at, value, true);
  for (const [at, value] of [
    [44, tables],
    [48, directory],
    [56, smallStreamLimit],
    [60, smallTable],
    [64, sectorsOf(smallNext.length * 4)],
    [68, lists > 0 ? firstList : endOfChain],
    [72, lists],
  ] as const)
    view.setUint32(at, value, true);
  for (let place = 0; place < tablesInHeader; place++)
    view.setUint32(76 + 4 * place, place < tables ? firstTable + place : free, true);
  for (let list = 0; list < lists; list++) {
    // The header names the first 109 sectors of the table, and each list 127 more. The last number
    // in a list leads to the next list.
    const from = tablesInHeader + list * (numbersPerSector - 1);
    const count = Math.min(tables - from, numbersPerSector - 1);
    const named = Array.from({ length: numbersPerSector - 1 }, (_, place) =>
      place < count ? firstTable + from + place : free,
    );
    named.push(list + 1 < lists ? firstList + list + 1 : endOfChain);
    writeNumbers(firstList + list, named, numbersPerSector);
  }
  // Behind the last number, the rest of the last table sector is filled as free.
  writeNumbers(firstTable, next, tables * numbersPerSector);
  if (smallNext.length > 0) writeNumbers(smallTable, smallNext, sectorsOf(smallNext.length * 4) * numbersPerSector);

  for (const { content, first, length } of streams) {
    if (length >= smallStreamLimit) file.set(content, placeOf(first));
    else if (length > 0) file.set(content, placeOf(top.first) + first * smallSectorSize);
  }
  // Two digits make one byte, and the bytes are written in the order given. The root is the first
  // entry of the directory, so its class lies 80 bytes behind the directory's start.
  const digits = classId.match(/../g) ?? [];
  file.set(
    digits.map((byte) => Number.parseInt(byte, 16)),
    placeOf(directory) + 80,
  );
  const directoryEnd = placeOf(directory + sectorsOf(entries.length * entrySize));
  for (const [index, entry] of entries.entries()) {
    const at = placeOf(directory) + index * entrySize;
    for (let place = 0; place < entry.name.length; place++)
      view.setUint16(at + 2 * place, entry.name.charCodeAt(place), true);
    // This length is in bytes and counts the zero at the end: "Root Entry" has 22.
    view.setUint16(at + 64, 2 * (entry.name.length + 1), true);
    file.set([entry.kind, entry.color], at + 66);
    for (const [offset, value] of [
      [68, entry.left],
      [72, entry.right],
      [76, entry.child],
      [116, entry.first],
      [120, entry.length],
    ] as const)
      view.setUint32(at + offset, value, true);
  }
  // Five entries fill two sectors only in part, and three places stay empty. A zero in them would
  // lead to the root, so they say that they lead nowhere.
  for (let at = placeOf(directory) + entries.length * entrySize; at < directoryEnd; at += entrySize)
    for (const offset of [68, 72, 76]) view.setUint32(at + offset, free, true);
  return file;
}
