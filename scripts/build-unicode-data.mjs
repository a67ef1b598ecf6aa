// Turns files of the Unicode Character Database into the compact tables of the text module:
//   node scripts/build-unicode-data.mjs <folder of the database>
// The result is kept with the code.
import { readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { root } from './install.mjs';

const folder = process.argv[2];
const read = (file) => readFileSync(join(folder, file), 'utf8').split('\n');

/** Fields of the lines that hold data, and of those that give defaults when asked for. */
function* records(file, withDefaults = false) {
  for (const line of read(file)) {
    const isDefault = line.startsWith('# @missing: ');
    if (isDefault !== withDefaults) continue;
    const [data] = (isDefault ? line.slice(12) : line).split('#');
    if (!data.trim()) continue;
    const [range, ...fields] = data.split(';').map((field) => field.trim());
    const [from, to = from] = range.split('..').map((code) => Number.parseInt(code, 16));
    yield { from, to, fields };
  }
}

/** Runs of code points of one class: how long each is, in base 36, and the letter of its class. */
function runs(classes) {
  let text = '';
  for (let from = 0; from < classes.length; ) {
    let to = from;
    while (to < classes.length && classes[to] === classes[from]) to++;
    text += (to - from).toString(36) + classes[from];
    from = to;
  }
  return text;
}

const letters = 'ABCDEFGHIJKLMNOPQRSTUVWXYZ';
const bidiNames = 'L R AL EN ES ET AN CS NSM BN B S WS ON LRE LRO RLE RLO PDF LRI RLI FSI PDI'.split(' ');
const longNames = { Left_To_Right: 'L', Right_To_Left: 'R', Arabic_Letter: 'AL', European_Terminator: 'ET' };
const bidi = new Array(0x110000).fill('A');
for (const withDefaults of [true, false]) {
  for (const { from, to, fields } of records('extracted/DerivedBidiClass.txt', withDefaults))
    bidi.fill(letters[bidiNames.indexOf(longNames[fields[0]] ?? fields[0])], from, to + 1);
}

// Classes that make no difference to where a line may end share a letter.
const lineBreakLetters = {
  BA: 'B',
  CL: 'C',
  CP: 'C',
  SA: 'D',
  EX: 'E',
  GL: 'G',
  HY: 'H',
  ID: 'I',
  EB: 'I',
  EM: 'I',
  RI: 'I',
  BB: 'J',
  B2: 'K',
  CB: 'L',
  CM: 'M',
  ZWJ: 'M',
  NU: 'N',
  OP: 'O',
  PR: 'P',
  QU: 'Q',
  PO: 'R',
  NS: 'S',
  CJ: 'S',
  IS: 'T',
  IN: 'U',
  WJ: 'W',
  SP: 'X',
  BK: 'X',
  CR: 'X',
  LF: 'X',
  NL: 'X',
  SY: 'Y',
  ZW: 'Z',
};
const lineBreaks = new Array(0x110000).fill('A');
for (const [from, to] of [
  [0x3400, 0x4dbf],
  [0x4e00, 0x9fff],
  [0xf900, 0xfaff],
  [0x1f000, 0x1faff],
  [0x20000, 0x3fffd],
])
  lineBreaks.fill('I', from, to + 1);
for (const { from, to, fields } of records('LineBreak.txt'))
  lineBreaks.fill(lineBreakLetters[fields[0]] ?? 'A', from, to + 1);

const pairs = (file, take) =>
  [...records(file)]
    .filter(({ fields }) => take(fields))
    .map(({ from, fields }) => `${from.toString(36)} ${Number.parseInt(fields[0], 16).toString(36)}`)
    .join(' ');

writeFileSync(
  join(root, 'pravik/common/text/unicodeData.ts'),
  `// Made by scripts/build-unicode-data.mjs from the Unicode Character Database 15.0.

/** Bidirectional classes: runs of code points, each as its length in base 36 and a letter. */
export const bidiRuns =
  '${runs(bidi)}';

/** The bidirectional classes of the letters A, B, C and so on. */
export const bidiNames = '${bidiNames.join(' ')}';

/** Line-break classes, in the same form. */
export const lineBreakRuns =
  '${runs(lineBreaks)}';

/** Opening brackets and what closes them, as numbers in base 36. */
export const bracketPairs =
  '${pairs('BidiBrackets.txt', (fields) => fields[1] === 'o')}';

/** Characters and their mirrored forms. */
export const mirrorPairs =
  '${pairs('BidiMirroring.txt', () => true)}';
`,
);
