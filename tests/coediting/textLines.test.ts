/*
 * Checks that members who edit the same lines at once end with the same text, and that words
 * nobody took away survive. Members join with the same content, each changes only his own copy,
 * and a session carries the changes: take hands over those of one member, tell brings a member
 * what the session holds, settle brings the named members to one state. Until such a call the
 * others know nothing of a deed, so the order of deeds and calls is the case itself. A place is
 * line, offset and length in the member's own text at that moment, the end of a line counting as
 * one. In the texts a slash parts lines, a bar parts pieces within a line, and b: marks bold.
 */
import { expect, test } from 'vitest';
import type { Member } from './coEditingMember.ts';
import { randomOf, Session, workTogether } from './coEditingSession.ts';
import { body, join, p, start } from './sharedTexts.ts';

test.each([8, 9, 13])('three who write in the same lines end with the same text: %s', async (seed) => {
  // All chance comes from this one generator, which the session's work shares with the deeds
  // below. A seed that fails therefore fails again in the same way, but one more or one less call
  // of random anywhere changes everything that follows it.
  const random = randomOf(seed);
  const members = [await join('a', body), await join('b', body), await join('c', body)];
  const session = new Session();
  workTogether(session, members, random, 150, ({ commands, select }) => {
    // The body has four lines, so a line number of 4 or 5 can point beyond the text and select has
    // to cope with that. The product is zero whenever either factor is, which makes a bare cursor
    // more frequent than a selection.
    select(random(6), random(12), random(2) * random(6));
    // The number given to random below has to equal the count of entries, now 16: a larger one
    // would call undefined, a smaller one would never reach the last entries. Undo stands here
    // twice and so comes up twice as often as redo. Entries listed without an arrow function are
    // called as members of this array, so those commands must work without their own object as
    // "this".
    [
      () => commands.type('XYZU'.slice(0, 1 + random(4))),
      () => commands.type('abcd'.slice(0, 1 + random(4))),
      commands.enter,
      () => commands.remove(random(2) ? 1 : -1),
      () => commands.bold(random(2) === 0),
      () => commands.align(random(4)),
      commands.undo,
      commands.undo,
      commands.redo,
      () => commands.list(random(2) ? 'bullet' : 'number'),
      commands.table,
      commands.row,
      commands.removeRow,
      commands.section,
      commands.note,
      commands.comment,
    ][random(16)]!();
  });
  // Somebody who joins now starts from the plain body and gets the whole history in one go,
  // whereas the three others received it piece by piece among their own changes. Both ways have to
  // lead to the same document.
  const late = await join('d', body);
  session.tell(late);
  const [one] = members;
  // Nothing settles the three after workTogether, so that call has to leave them in agreement.
  // Text is compared first because its difference is the easiest to read; the fingerprint and the
  // binary also catch what the text doesn't show.
  for (const other of [...members, late]) {
    expect(other.text, other.name).toBe(one!.text);
    expect(other.fingerprint, other.name).toBe(one!.fingerprint);
    // Comparing first and expecting true keeps a failure short: it names the member instead of
    // printing two whole binaries.
    expect(other.binary === one!.binary, other.name).toBe(true);
  }
  // Counter-check: a letter that the session has not passed on must change the fingerprint. If it
  // didn't, the equal fingerprints above would prove nothing.
  late.commands.type('x');
  expect(late.fingerprint).not.toBe(one!.fingerprint);
});

test('words stay in a line that were put into another one, too, and taken from there again', async () => {
  // The text is read here, before the edit, and so serves as the state that has to be there again
  // at the end.
  const { document, text } = await join('a', body);
  const [line, other] = document.GetAllParagraphs({ All: true });
  document.edit(0, () => {
    // The same piece, not a copy, now stands in two lines at once. Taking it out of the second
    // must not cost the first one its words, although the first line itself was never changed;
    // that's why it is named to mendStructure as the line to look at.
    other!.AddToContent(0, line!.Content[0]!);
    other!.RemoveFromContent(0, 1);
    document.mendStructure([], new Set([line!]));
  });
  expect(
    document
      .GetAllParagraphs({ All: true })
      .map((one) => one.GetText().trim())
      .join('/'),
  ).toBe(text.replaceAll('|', ''));
});

// Three removals and insertions overlap. a takes away "nine", the line end and "t"; c, who knows
// nothing of this, replaces "ne", the whole third line and "tw" by Y; b has written X at the end
// of that third line. What neither a nor c removed is "six seven eight " and "elve", and X and Y
// have to stand between them in one line.
test('words stay that somebody writes in a line while another replaces it and a third one joins it to the line before', async () => {
  const members = [await join('a', body), await join('b', body), await join('c', body)] as const;
  const [a, b, c] = members;
  const session = new Session();
  a.select(1, 16, 6);
  a.commands.remove(1);
  b.select(2, 10, 0);
  b.commands.type('X');
  session.take(b);
  c.select(1, 18, 16);
  c.commands.type('Y');
  session.take(c);
  // a hears of b and c only after his own removal, so their changes have to be fitted into a text
  // in which the line they refer to is already joined to another.
  session.tell(a);
  session.take(a);
  session.settle(members);
  const text = 'one two three four five/six seven eight YXelve';
  expect(members.map((one) => one.text.replaceAll('|', ''))).toEqual([text, text, text]);
});

test('parts of a line keep their order while others write elsewhere, though one of them is emptied later', async () => {
  const [a, b] = [await join('a', body), await join('b', body)];
  const session = new Session();
  // Nothing is selected here, so the look applies to no letter, yet it can leave a piece of its
  // own at offset 10. The two deeds after it then work on a line that consists of several parts.
  a.select(0, 10, 0);
  a.commands.look({ FontSize: 8 });
  // Enter replaces " f", which leaves "one two three" and "our five". The next selection starts at
  // the new end of the first line and takes that end and "ou", so Y joins the two again: "one two
  // threeYr five".
  a.select(0, 13, 2);
  a.commands.enter();
  a.select(0, 13, 3);
  a.commands.type('Y');
  // Kept with its bars, before b's change arrives. The letter b writes at the end of the last line
  // may add an X there and nothing else: neither the order nor the borders of a's parts may
  // change.
  const { text } = a;
  b.select(3, 6, 0);
  b.commands.type('X');
  session.take(b);
  session.settle([a, b]);
  expect([a.text, b.text]).toEqual([`${text}X`, `${text}X`]);
});

test('words at the beginning of a line stay there when another joins it to the one before', async () => {
  const [a, b] = [await join('a', body), await join('b', body)];
  const session = new Session();
  // Five places from offset 20 are "ive", the end of the line and the "s" of "six", so "f" and
  // "ix" meet. b's X was written before that "s", at the very border that vanishes, and has to
  // come out between the two.
  a.select(0, 20, 5);
  a.commands.remove(1);
  b.select(1, 0, 0);
  // Bold is switched on at a bare cursor before typing so that X becomes a piece of its own. The
  // expected text keeps its bars and b:, so the look has to survive the joining as well as the
  // letter.
  b.commands.bold(true);
  b.commands.type('X');
  session.take(a);
  session.settle([a, b]);
  const text = 'one two three four f|b:X|ix seven eight nine/ten eleven/twelve';
  expect([a.text, b.text]).toEqual([text, text]);
});

test('words stay behind a line of which another brings back what he had replaced by a new one', async () => {
  const lines = p('one two') + p('six') + p('six ten');
  const [a, b] = [await join('a', lines), await join('b', lines)];
  const session = new Session();
  b.select(2, 3, 0);
  b.commands.bold(true);
  // The cursor is at the end of the last line, seven letters in, so there is nothing behind it to
  // replace and X is simply added to "six ten".
  a.select(2, 7, 3);
  a.commands.type('X');
  // From the end of "six", seven places are that line end and "six te", so Enter leaves "six" and
  // "n". The undo then brings back the very words behind which a has written X meanwhile. X
  // belongs behind the "n" that was never gone, not before the restored words.
  b.select(1, 3, 7);
  b.commands.enter();
  session.take(b);
  b.commands.undo();
  session.settle([a, b]);
  expect([a.text, b.text].map((one) => one.replaceAll('|', ''))).toEqual([
    'one two/six/six tenX',
    'one two/six/six tenX',
  ]);
});

test('a line that another has joined to one stays with it when who had joined that and parted it again takes both back', async () => {
  const lines = ['one', 'two', 'three'].map((text) => p(text)).join('');
  const [a, b] = [await join('a', lines), await join('b', lines)];
  const session = new Session();
  // a joins "one" and "two" and parts them again, which looks like the beginning but holds two
  // steps to take back. b joins "three" to "two" without knowing of either.
  a.select(0, 3, 0);
  a.commands.remove(1);
  a.select(0, 3, 0);
  a.commands.enter();
  b.select(1, 3, 0);
  b.commands.remove(1);
  session.settle([a, b]);
  // The first undo takes back the parting, the second the joining. In between all three words
  // share one line, and the line end that returns has to go between "one" and "two", with "three"
  // staying where b has put it.
  for (let undone = 0; undone < 2; undone++) a.commands.undo();
  session.settle([a, b]);
  expect([a.text, b.text].map((one) => one.replaceAll('|', ''))).toEqual(['one/twothree', 'one/twothree']);
});

test('lines keep their order when who has joined two takes that back, though another has parted the line before them', async () => {
  const [a, b] = [await join('a', body), await join('b', body)];
  const session = new Session();
  a.select(2, 10, 0);
  a.commands.remove(1);
  session.settle([a, b]);
  // Four places from offset 18 are "ne", the line end and "t", so b leaves "ni" and "en
  // eleventwelve". Since a's joining is settled already, his undo has to find its place in a line
  // whose beginning is no longer the one he knew: "twelve" must part from "en eleven" and come
  // after it.
  b.select(1, 18, 4);
  b.commands.enter();
  session.settle([a, b]);
  a.commands.undo();
  session.settle([a, b]);
  const text = 'one two three four five/six seven eight ni/en eleven/twelve';
  expect([a.text, b.text].map((one) => one.replaceAll('|', ''))).toEqual([text, text]);
});

/**
 * One step of a case. The place holds the arguments for select; null keeps the selection or cursor
 * that the member's earlier deeds have left. As string takes in all the literals, the compiler
 * doesn't check the names: a word that the loop below doesn't know is typed as text, so a misspelt
 * deed ends up in the document.
 */
type Deed = readonly [
  who: 0 | 1,
  place: Parameters<Member['select']> | null,
  what: 'align' | 'bold' | 'control' | 'enter' | 'link' | 'remove' | 'settle' | 'strike' | 'take' | 'undo' | string,
];
// Rows give a title, the deeds and the text both must have afterwards, without bars and b:, while
// a hyphen before a piece marks it as struck. For [0, 19, 8] count "five", the line end and "six":
// typing X there gives "one two three four X seven". Later places refer to what the member sees
// then, including lines he has begun or joined himself. A new row may leave either member no more
// than the four rounds of undo at the end can take back.
test.each<[what: string, deeds: readonly Deed[], text: string]>([
  [
    'behind a letter that another removes and brings back',
    [
      [1, [0, 23, 0], 'X'],
      [0, [0, 22, 1], 'remove'],
      [0, null, 'undo'],
    ],
    'one two three four fiveX/six seven eight nine/ten eleven/twelve',
  ],
  [
    'in place of some that another replaces and brings back',
    [
      [1, [0, 4, 3], 'X'],
      [0, [0, 1, 16], 'Y'],
      [0, null, 'undo'],
    ],
    'one X three four five/six seven eight nine/ten eleven/twelve',
  ],
  [
    'behind a word that another has replaced with the end of a line, and brings back before he hears of that',
    [
      [0, [0, 19, 8], 'X'],
      [0, null, 'take'],
      [0, null, 'undo'],
      [1, [1, 3, 0], 'Y'],
      [1, null, 'take'],
      [1, null, 'take'],
    ],
    'one two three four five/sixY seven eight nine/ten eleven/twelve',
  ],
  [
    'before a word that another brings back after the one before it',
    [
      [1, [0, 8, 0], 'Y'],
      [0, [0, 8, 19], 'X'],
      [0, [0, 4, 6], 'remove'],
      [0, null, 'settle'],
      [0, null, 'undo'],
      [0, null, 'undo'],
    ],
    'one two Ythree four five/six seven eight nine/ten eleven/twelve',
  ],
  [
    'among words that another replaces, brings back and replaces again',
    [
      [0, [0, 5, 1], 'X'],
      [1, [0, 1, 16], 'Y'],
      [1, null, 'undo'],
      [1, [0, 1, 16], 'Z'],
    ],
    'oZXr five/six seven eight nine/ten eleven/twelve',
  ],
  [
    'before the end of a line that another joins to an earlier one',
    [
      [0, [2, 6, 8], 'X'],
      [1, [1, 3, 22], 'remove'],
    ],
    'one two three four five/sixelXlve',
  ],
  [
    'behind a line that another takes away with the end of it',
    [
      [0, [2, 10, 5], 'remove'],
      [1, [1, 17, 17], 'X'],
    ],
    'one two three four five/six seven eight nXve',
  ],
  [
    'in place of several lines, at the end of which he had written before, while another parts them',
    [
      [1, [2, 1, 12], 'enter'],
      [0, [2, 10, 1], 'X'],
      [0, [1, 20, 14], 'Y'],
    ],
    'one two three four five/six seven eight nineY/elve',
  ],
  [
    'in a line that another joins to both around it',
    [
      [0, [2, 10, 0], 'X'],
      [1, [1, 20, 12], 'remove'],
    ],
    'one two three four five/six seven eight nineXtwelve',
  ],
  [
    'in place of several lines of which another joins two',
    [
      [1, [1, 17, 16], 'X'],
      [0, [1, 20, 0], 'remove'],
    ],
    'one two three four five/six seven eight nXwelve',
  ],
  [
    'in place of a line that another moves down',
    [
      [0, [1, 20, 14], 'X'],
      [1, [2, 0, 0], 'enter'],
    ],
    'one two three four five/six seven eight nineX/elve',
  ],
  [
    'in a new line where another takes away the end of the old one',
    [
      [1, [0, 21, 4], 'bold'],
      [1, null, 'remove'],
      [0, [0, 21, 0], 'enter'],
      [0, [1, 0, 0], 'bold'],
      [0, null, 'X'],
      [0, [0, 20, 2], 'Y'],
      [1, null, 'take'],
    ],
    'one two three four fY/Xix seven eight nine/ten eleven/twelve',
  ],
  [
    'in a line that another parts further on, when the lines before that are parted again',
    [
      [0, [1, 10, 5], 'bold'],
      [0, [0, 23, 0], 'remove'],
      [0, null, 'settle'],
      [1, [0, 27, 0], 'enter'],
      [1, null, 'settle'],
      [0, null, 'undo'],
    ],
    'one two three four five/six /seven eight nine/ten eleven/twelve',
  ],
  [
    'in a line that another parts once more, when it is joined again',
    [
      [0, [1, 10, 5], 'bold'],
      [0, [1, 2, 0], 'enter'],
      [0, null, 'settle'],
      [1, [2, 2, 0], 'enter'],
      [1, null, 'settle'],
      [0, null, 'undo'],
    ],
    'one two three four five/six /seven eight nine/ten eleven/twelve',
  ],
  [
    'in a link of several looks that another parts',
    [
      [0, [1, 4, 11], 'link'],
      [0, [1, 6, 3], 'bold'],
      [1, [1, 7, 0], 'enter'],
    ],
    'one two three four five/six sev/en eight nine/ten eleven/twelve',
  ],
  [
    'in a line that two part',
    [
      [0, [0, 8, 5], 'bold'],
      [0, [0, 10, 0], 'enter'],
      [1, [0, 6, 0], 'enter'],
    ],
    'one tw/o th/ree four five/six seven eight nine/ten eleven/twelve',
  ],
  [
    'in a line that another joins to one which he then formats',
    [
      [1, [2, 1, 11], 'XZ'],
      [1, [1, 15, 7], 'Y'],
      [0, [1, 20, 12], 'remove'],
      [0, [1, 4, 5], 'bold'],
    ],
    'one two three four five/six seven eightYXZwelve',
  ],
  [
    'before words that another formats',
    [
      [0, [0, 0, 5], 'remove'],
      [1, [0, 4, 2], 'bold'],
      [0, null, 'take'],
      [1, null, 'take'],
      [1, null, 'Z'],
      [0, [0, 9, 4], 'bold'],
    ],
    'Zo three four five/six seven eight nine/ten eleven/twelve',
  ],
  [
    'before a new line, though another parts the line before it and joins the rest to the next one',
    [
      [1, [0, 23, 0], 'enter'],
      [1, null, 'X'],
      [0, [0, 8, 0], 'enter'],
      [0, [1, 15, 0], 'remove'],
    ],
    'one two /three four five/Xsix seven eight nine/ten eleven/twelve',
  ],
  [
    'in a line that another has joined and taken away',
    [
      [0, [3, 6, 0], 'enter'],
      [1, [2, 10, 0], 'enter'],
      [0, [3, 0, 3], 'remove'],
      [0, [2, 10, 3], 'remove'],
      [1, [3, 0, 4], 'X'],
      [0, [1, 20, 14], 'remove'],
    ],
    'one two three four five/six seven eight nine/X',
  ],
  [
    'before words that another formats again',
    [
      [1, [0, 14, 9], 'bold'],
      [1, null, 'undo'],
      [1, null, 'take'],
      [0, [0, 1, 2], 'bold'],
      [1, null, 'redo'],
    ],
    'one two three four five/six seven eight nine/ten eleven/twelve',
  ],
  [
    'in a line that is parted where another has made a link, and has taken that back twice',
    [
      [1, [3, 1, 5], 'link'],
      [1, null, 'undo'],
      [1, null, 'redo'],
      [1, null, 'take'],
      [1, null, 'undo'],
      [0, [3, 6, 0], 'XY'],
      [0, [3, 0, 7], 'Z'],
      [0, null, 'enter'],
      [0, null, 'W'],
    ],
    'one two three four five/six seven eight nine/ten eleven/Z/WY',
  ],
  [
    'in lines that another joins, from which somebody had moved words',
    [
      [1, [0, 2, 0], 'enter'],
      [0, [0, 23, 0], 'remove'],
      [1, [0, 1, 7], 'drag'],
      [1, null, 'take'],
      [0, null, 'take'],
      [0, [1, 11, 3], 'bold'],
      [1, null, 'undo'],
    ],
    'on/e two three four fivesix seven eight nine/ten eleven/twelve',
  ],
  [
    'behind a line that another joins to a new one, replacing all of it',
    [
      [0, [2, 10, 3], 'X'],
      [1, [2, 10, 1], 'Y'],
      [0, [1, 18, 0], 'enter'],
      [0, [2, 2, 14], 'W'],
    ],
    'one two three four five/six seven eight ni/neWYve',
  ],
  [
    'in a line to which another drags some, and part of which gets another look',
    [
      [0, [0, 4, 4], 'drag'],
      [1, [2, 5, 3], 'bold'],
      [1, null, 'take'],
    ],
    'one three four five/six seven eight nine/tetwo n eleven/twelve',
  ],
  [
    'in a line that is joined while another takes away its end',
    [
      [0, [0, 23, 0], 'remove'],
      [0, null, 'take'],
      [1, [1, 5, 17], 'remove'],
      [1, null, 'take'],
      [0, [0, 9, 0], 'enter'],
      [0, null, 'undo'],
      [0, null, 'Z'],
    ],
    'one two tZhree four fivesix sen eleven/twelve',
  ],
  [
    'at the end of a line that another joins to a new one after he has parted it',
    [
      [0, [0, 23, 0], 'enter'],
      [0, [2, 4, 5], 'bold'],
      [0, [1, 0, 6], 'X'],
      [1, [1, 20, 2], 'enter'],
      [1, null, 'Y'],
    ],
    'one two three four five/Xeven eight nine/Yen eleven/twelve',
  ],
  [
    'in place of the end of a line that another takes away behind a new link',
    [
      [0, [0, 8, 0], 'link'],
      [0, [0, 19, 17], 'remove'],
      [1, [0, 13, 14], 'Y'],
    ],
    'one two https://a.oY seven eight nine/ten eleven/twelve',
  ],
  [
    'in a new line joined to one whose beginning another joins to an earlier one',
    [
      [0, [3, 3, 2], 'bold'],
      [0, [1, 20, 15], 'X'],
      [1, [2, 10, 0], 'enter'],
      [1, [3, 0, 5], 'Y'],
    ],
    'one two three four five/six seven eight nineX/Yve',
  ],
  [
    'in a control that another takes back',
    [
      [0, [0, 3, 0], 'control'],
      [0, null, 'settle'],
      [0, null, 'undo'],
      [1, [0, 7, 0], 'X'],
    ],
    'oneX two three four five/six seven eight nine/ten eleven/twelve',
  ],
  [
    'in place of words that he had dropped, and that go back to another',
    [
      [0, [0, 5, 0], 'remove'],
      [0, null, 'take'],
      [1, [0, 4, 4], 'drag'],
      [1, [2, 4, 4], 'X'],
    ],
    'one to three four five/six seven eight nine/teXeleven/twelve',
  ],
  [
    'below a line that one empties and joins to the next one while another aligns it',
    [
      [0, [1, 4, 0], 'align'],
      [0, null, 'take'],
      [1, [1, 0, 20], 'remove'],
      [1, null, 'remove'],
    ],
    'one two three four five/ten eleven/twelve',
  ],
  [
    'in a line that one joins to the one before while another puts a link into it',
    [
      [0, [0, 23, 0], 'remove'],
      [0, null, 'take'],
      [1, [1, 20, 0], 'link'],
    ],
    'one two three four fivesix seven eight ninehttps://a.org/ten eleven/twelve',
  ],
  [
    'in a line that another has parted, who takes back what he has written elsewhere since',
    [
      [0, [0, 8, 3], 'bold'],
      [0, [0, 6, 9], 'XYZ'],
      [1, [0, 5, 0], 'AB'],
      [1, null, 'enter'],
      [1, [4, 1, 0], 'C'],
      [0, null, 'take'],
      [1, null, 'take'],
      [1, null, 'undo'],
    ],
    'one tAB/wXYZour five/six seven eight nine/ten eleven/twelve',
  ],
  [
    'in a line that another takes away, though somebody aligns the next one',
    [
      [0, [0, 23, 0], 'X'],
      [1, [0, 14, 0], 'enter'],
      [0, [1, 4, 0], 'align'],
      [1, [0, 14, 15], 'remove'],
      [1, [0, 2, 1], 'Y'],
    ],
    'onY two three Xseven eight nine/ten eleven/twelve',
  ],
  [
    'beside some that another has formatted and formats back',
    [
      [0, [0, 4, 9], 'bold'],
      [0, null, 'settle'],
      [0, null, 'undo'],
      [1, [0, 13, 5], 'strike'],
    ],
    'one two three- four five/six seven eight nine/ten eleven/twelve',
  ],
  [
    'at the end of a line and before the next one, while another joins the two and parts them again',
    [
      [1, [1, 0, 0], 'X'],
      [1, [0, 23, 0], 'Y'],
      [0, [0, 23, 0], 'remove'],
      [0, null, 'settle'],
      [0, null, 'undo'],
    ],
    'one two three four fiveY/Xsix seven eight nine/ten eleven/twelve',
  ],
  ...([4, 23] as const).map((at): [string, Deed[], string] => [
    `in a line that is parted at ${at}, before one that another had taken away and brings back`,
    [
      [0, [1, 0, 21], 'remove'],
      [0, null, 'settle'],
      [1, [0, at, 0], 'enter'],
      [1, null, 'X'],
      [1, null, 'settle'],
      [0, null, 'undo'],
    ],
    `${'one two three four five'.slice(0, at)}/X${'one two three four five'.slice(at)}/six seven eight nine/ten eleven/twelve`,
  ]),
  ...[0, 1].map((first): [string, Deed[], string] => [
    `among words that another suggests to take away, sent by ${first} first`,
    [
      [1, [0, 1, 11], 'strike'],
      [0, [0, 5, 0], 'X'],
      [first as 0 | 1, null, 'take'],
    ],
    'o-ne tX-wo three four five/six seven eight nine/ten eleven/twelve',
  ]),
  [
    'in a new line that is begun among others, which another takes away and brings back',
    [
      [0, [0, 8, 5], 'remove'],
      [1, [0, 10, 0], 'enter'],
      [0, null, 'settle'],
      [0, null, 'undo'],
    ],
    'one two th/ree four five/six seven eight nine/ten eleven/twelve',
  ],
  [
    'in the parts of a line that another takes away and brings back',
    [
      [0, [1, 0, 21], 'remove'],
      [1, [1, 4, 0], 'enter'],
      [0, null, 'settle'],
      [0, null, 'undo'],
    ],
    'one two three four five/six /seven eight nine/ten eleven/twelve',
  ],
  [
    'in two lines, though one joins them where another has begun a new one at that moment, and takes that back',
    [
      [0, [1, 20, 0], 'enter'],
      [1, [1, 20, 0], 'remove'],
      [0, null, 'settle'],
      [0, null, 'undo'],
    ],
    start,
  ],
  [
    'in a line that another has joined to an empty one, once somebody takes back what he has written in it',
    [
      [0, [1, 20, 0], 'enter'],
      [1, [1, 20, 0], 'remove'],
      [0, [3, 1, 0], 'X'],
      [1, null, 'take'],
      [0, null, 'take'],
      [0, null, 'undo'],
    ],
    start,
  ],
  [
    'in two lines, though one joins them where another has begun a new one, and both take that back',
    [
      [0, [1, 20, 0], 'enter'],
      [1, [1, 20, 0], 'X'],
      [1, null, 'remove'],
      [0, null, 'settle'],
      [0, null, 'undo'],
      [1, null, 'undo'],
    ],
    'one two three four five/six seven eight nineX/ten eleven/twelve',
  ],
  [
    'in a line that is parted and whole again, though another brings back a word there that he had typed over',
    [
      [0, [1, 0, 2], 'enter'],
      [0, [1, 0, 0], 'enter'],
      [1, [1, 1, 2], 'Y'],
      [1, null, 'take'],
      [0, null, 'settle'],
      [1, null, 'undo'],
      [1, [0, 0, 0], 'Z'],
      [0, null, 'settle'],
      [0, null, 'undo'],
      [0, null, 'undo'],
    ],
    'Zone two three four five/six seven eight nine/ten eleven/twelve',
  ],
  [
    'in a line that is whole again, without those that had been taken back while they were away',
    [
      [0, [1, 3, 0], 'X'],
      [0, null, 'settle'],
      [1, [2, 0, 0], 'Y'],
      [1, [1, 2, 5], 'remove'],
      [0, [0, 0, 0], 'Z'],
      [0, null, 'settle'],
      [0, null, 'undo'],
      [0, null, 'undo'],
      [0, null, 'settle'],
      [1, null, 'undo'],
    ],
    'one two three four five/six seven eight nine/Yten eleven/twelve',
  ],
  [
    'in a line that another takes away and brings back, though somebody has written there meanwhile and has taken that back',
    [
      [0, [1, 20, 12], 'enter'],
      [0, null, 'take'],
      [1, [2, 10, 0], 'X'],
      [1, null, 'take'],
      [0, null, 'undo'],
      [1, null, 'undo'],
    ],
    start,
  ],
  [
    'at the end of a line, and an empty one behind it, though another joins the next line to that and takes it back',
    [
      [1, [1, 20, 0], 'X'],
      [1, null, 'enter'],
      [0, [1, 20, 0], 'remove'],
      [0, null, 'settle'],
      [0, null, 'undo'],
    ],
    'one two three four five/six seven eight nineX//ten eleven/twelve',
  ],
  [
    'in a line that was joined to one that another takes away, once that is back',
    [
      [1, [2, 10, 0], 'remove'],
      [0, [1, 20, 11], 'remove'],
      [0, null, 'settle'],
      [0, null, 'undo'],
    ],
    'one two three four five/six seven eight nine/ten eleventwelve',
  ],
  [
    'at the end of a line, without the empty one that somebody has begun there and joined again while another takes all away',
    [
      [1, [2, 10, 0], 'enter'],
      [1, [2, 10, 0], 'remove'],
      [0, [1, 20, 14], 'remove'],
    ],
    'one two three four five/six seven eight nineelve',
  ],
  [
    'before those that are left of a line, though another joins these to one that he parts',
    [
      [1, [2, 10, 4], 'X'],
      [0, [1, 20, 12], 'Y'],
      [0, [1, 4, 5], 'enter'],
    ],
    'one two three four five/six / eight nineYXlve',
  ],
  // Delete takes away the empty line from the end of the one before it, or in it.
  ...(
    [
      [2, 0, 1, 20],
      [1, 20, 2, 0],
    ] as const
  ).map(([line, at, from, place]): [string, Deed[], string] => [
    `in lines of their own, though an empty one, begun at ${line}, ${at}, is taken back that another has taken away`,
    [
      [0, [line, at, 0], 'enter'],
      [0, null, 'settle'],
      [1, [from, place, 0], 'remove'],
      [1, null, 'settle'],
      [0, null, 'undo'],
    ],
    start,
  ]),
])(
  'all words that nobody has taken away are at their place, whatever two write or remove at once: %s',
  async (_where, deeds, text) => {
    const members = [await join('a', body), await join('b', body)] as const;
    const session = new Session();
    // Both joined with the same body, so one binary serves as the starting state for the two of
    // them.
    const before = members[0].binary;
    for (const [who, place, what] of deeds) {
      const { select, commands, document } = members[who];
      if (place) select(...place);
      // Tracking has to be on before the removal, so that the words are only marked and stay in
      // the text: the row that strikes " four" expects "three- four". It isn't switched off again,
      // so later deeds of this member are tracked, too.
      if (what === 'strike') document.SetLocalTrackRevisions(true);
      if (what === 'enter' || what === 'link' || what === 'undo' || what === 'redo') commands[what]();
      else if (what === 'remove' || what === 'strike') commands.remove(1);
      else if (what === 'bold') commands.bold(true);
      else if (what === 'align') commands.align(2);
      else if (what === 'control') document.addControl('richText');
      else if (what === 'take') session.take(members[who]);
      else if (what === 'settle') session.settle(members);
      else if (what === 'drag') {
        // Dragged words go into the third line, two places in. With "two " selected, "ten eleven"
        // becomes "tetwo n eleven" and the words leave their old place. The line is looked up at
        // each drag because earlier deeds may have changed which one is third for this member.
        const Paragraph = document.GetAllParagraphs({ All: true })[2]!;
        document.dropSelectedText({ Paragraph, ContentPos: Paragraph.placeAtDistance(2) }, false);
      } else commands.type(what);
    }
    // Rows may end with changes that nobody else has heard of, so a last exchange is needed before
    // the texts can be compared.
    session.settle(members);
    expect(members.map((one) => one.text.replaceAll(/b:|\|/g, ''))).toEqual([text, text]);
    // The members take turns undoing, with an exchange after each step, so every undo meets a
    // document that already contains the other one's last undo. Rows with fewer steps run out
    // early; an undo with nothing left must change nothing.
    for (let round = 0; round < 4; round++)
      for (const { commands } of members) {
        commands.undo();
        session.settle(members);
      }
    // Equal text wouldn't be enough here: empty pieces, leftover looks or marks would still show
    // in the binary, which has to be the one from before the first deed.
    expect(members.map(({ binary }) => binary === before)).toEqual([true, true]);
  },
);

test('the halves of a parted line keep their order when another takes back that he had joined it to the one before', async () => {
  const [a, b] = [await join('a', body), await join('b', body)];
  const session = new Session();
  a.select(0, 23, 0);
  a.commands.remove(1);
  // Only the joining is handed over before b parts the line. The undo stays with a until the
  // exchange, so b's parting of "six " and "seven" and the return of the line end before "six"
  // meet there. This call names b before a, unlike the others here; keep that order.
  session.take(a);
  b.select(1, 4, 0);
  b.commands.enter();
  a.commands.undo();
  session.settle([b, a]);
  const text = 'one two three four five/six /seven eight nine/ten eleven/twelve';
  expect([a.text, b.text].map((one) => one.replaceAll('|', ''))).toEqual([text, text]);
});

test('a line that somebody parts in a field stays whole when another takes the field from around it', async () => {
  const [a, b] = [await join('a', body), await join('b', body)];
  const session = new Session();
  // The length is 23 letters, a line end, 20 letters and another line end, 45 in all. The field
  // thus spans the first two lines whole and stops before "ten".
  b.select(0, 0, 45);
  b.document.addControl('richText');
  session.settle([a, b]);
  const [field] = b.document.GetAllContentControls();
  // Makes sure that the field really reaches into the second line; with a smaller one the rest
  // would test something else.
  expect(field!.GetInnerText()).toContain('nine');
  a.select(0, 7, 0);
  a.commands.enter();
  // b takes the field away without knowing that a has just parted a line inside it. Its content
  // has to stay, including a's new line: the text gets one more slash after "two", and no control
  // may be left with either member.
  b.document.removeControl(field!, false);
  session.take(a);
  session.settle([a, b]);
  for (const { text, document } of [a, b])
    expect([text.replaceAll('|', ''), document.GetAllContentControls()]).toEqual([start.replace('two ', 'two/ '), []]);
});

test('words stay in a line that another parts and takes away before he has seen them, and nobody is told otherwise', async () => {
  const [a, b] = [await join('a', body), await join('b', body)];
  const session = new Session();
  a.select(1, 8, 0);
  a.commands.type('new ');
  // b parts the line after "six ", then selects from offset 2 of that short line: "x ", its end,
  // "seven eight nine", the next end and "te" make 22. Both halves of the line in which a is
  // writing are thereby gone for b, and a's word has lost its surroundings when it arrives.
  b.select(1, 4, 0);
  b.commands.enter();
  b.select(1, 2, 22);
  b.commands.remove(1);
  session.take(a);
  session.settle([a, b]);
  // Two things are checked: the word is in b's text, and a got no notice of a removed text, which
  // would be untrue as his word is still there.
  expect([b.text.includes('new'), a.told.includes('kwe_onTextRemoved')]).toEqual([true, false]);
});

test('no letter gets lost that somebody writes behind a table he has taken back, while others join those lines', async () => {
  // Hides the imported start within this test; the lines here have their own words, and without
  // digits, so that digits can stand for what was typed.
  const start = p('abc def ghi jkl') + p('mno pqr stu') + p('vwx') + p('yzA BCD');
  const [a, b] = [await join('a', start), await join('b', start)];
  const session = new Session();
  b.select(1, 6, 8);
  b.commands.bold(false);
  b.commands.type('12');
  session.take(b);
  a.select(1, 12, 4);
  a.commands.type('3456');
  a.select(0, 9, 0);
  a.select(4, 9, 0);
  a.commands.enter();
  // The table is made and taken back at once, so the text looks as if it had never been there. The
  // lines a writes in afterwards are those the undo has left behind.
  a.commands.table();
  a.commands.undo();
  a.select(6, 8, 0);
  a.commands.type('789');
  a.select(2, 4, 1);
  a.commands.enter();
  // Letters may go, since both members replace some, but no digit is ever removed. What a has
  // typed is noted before the exchange, in the order of the document. b's 12 stands further to the
  // front, so the full row of digits must be 12 followed by these.
  const written = a.text.replace(/\D/g, '');
  session.settle([a, b]);
  expect(a.text.replace(/\D/g, '')).toBe(`12${written}`);
  expect([b.text, b.fingerprint]).toEqual([a.text, a.fingerprint]);
});

// Each row holds the places a removes one after the other, what b does meanwhile in his untouched
// text, and the result. An offset of 99 lies beyond the line and means its end: [1, 99, 11] takes
// that line end and all ten places of "ten eleven". The expected texts use replace with a string,
// which changes the first match only, so "//" puts the empty line right behind the first one.
test.each<[what: string, remove: readonly (readonly [number, number, number])[], edit: (b: Member) => void, string]>([
  [
    'gives the first word of one another look',
    [[1, 99, 11]],
    ({ select, commands }) => {
      select(2, 0, 3);
      commands.bold(true);
    },
    start.replace('ten', 'b:ten|'),
  ],
  [
    'begins a new one before them',
    [
      [1, 99, 11],
      [0, 99, 3],
    ],
    ({ select, commands }) => {
      select(0, 99, 0);
      commands.enter();
    },
    start.replace('/', '//'),
  ],
  [
    'writes at the end of one that goes as a whole, and begins a new one before it',
    [[0, 99, 22]],
    ({ select, commands }) => {
      // X comes first, because beginning a line before this one would move it from number 1 to
      // number 2.
      select(1, 99, 0);
      commands.type('X');
      select(1, 0, 0);
      commands.enter();
    },
    start.replace('/', '//').replace('nine', 'nineX'),
  ],
])(
  'lines that somebody joins and brings back stand where they were, though another %s',
  async (_, removed, edit, wanted) => {
    const [a, b] = [await join('a', body), await join('b', body)];
    const session = new Session();
    for (const place of removed) {
      a.select(...place);
      a.commands.remove(1);
    }
    // b acts before any exchange, so he edits lines that a has already removed on his side.
    edit(b);
    session.settle([a, b]);
    // One undo for each removal, newest first. They run after the exchange, so the restored lines
    // must find their place around b's new line and words. The texts are compared with bars and
    // b:, which makes the looks count.
    for (const _place of removed) a.commands.undo();
    session.settle([a, b]);
    expect([a.text, b.text]).toEqual([wanted, wanted]);
  },
);

test('no letter goes in place of one that somebody has typed over, though two have dragged the words around it', async () => {
  const start = p('abc def ghi jkl') + p('mno pqr stu') + p('vwx') + p('yzA BCD');
  const members = [await join('a', start), await join('b', start), await join('c', start)] as const;
  const [a, b, c] = members;
  const session = new Session();
  // Both helpers work through the member's own selection and lines, so the same numbers can mean
  // different words for a, b and c.
  const write = ({ select, commands }: Member, place: Parameters<Member['select']>, words: string): void => {
    select(...place);
    commands.type(words);
  };
  const drag = ({ select, document }: Member, place: Parameters<Member['select']>, line: number, at: number): void => {
    select(...place);
    const Paragraph = document.GetAllParagraphs({ All: true })[line]!;
    document.dropSelectedText({ Paragraph, ContentPos: Paragraph.placeAtDistance(at) }, false);
  };
  write(b, [0, 3, 0], '1');
  c.select(0, 99, 0);
  c.commands.remove(1);
  session.take(c);
  session.tell(b);
  write(a, [1, 11, 2], '567');
  // b moves "f ghi " to the beginning of his last line and takes that back after it was handed
  // over. a, who has heard of neither, drags "abc def " into the next line, so both have moved the
  // "f" and the space behind it.
  drag(b, [0, 7, 6], 2, 0);
  session.take(b);
  b.commands.undo();
  drag(a, [0, 0, 8], 1, 2);
  // In "abc1 def ghi" offset 8 is the space after "def", which b replaces by 234. That space is
  // among the words both have dragged, so it could come back with either move; the expected
  // "def234ghi" says that it must not.
  write(b, [0, 8, 1], '234');
  a.select(2, 4, 1);
  a.commands.remove(1);
  session.settle(members);
  // Words that were dragged appear once, at their old place and not in a's new one, with b's 1
  // still behind "abc". c's joining, a's 567 in place of a line end and "v", and the "B" he
  // removed hold as well.
  const text = 'abc1 def234ghi jklmno pqr stu567wx/yzA CD';
  expect(members.map((one) => one.text.replaceAll('|', ''))).toEqual([text, text, text]);
});
