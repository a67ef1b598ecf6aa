/*
 * Exercises what becomes of text, cursors and messages when members of one document change it
 * before hearing of each other. A test joins members to the same text, usually lets them act on
 * their own copies, and then exchanges changes through a session: take collects what a member did,
 * tell brings him what the others did, and settle does so until the copies can be compared. The
 * order of the takes decides whose change comes first, so the order of members given to settle
 * matters. In the texts compared, '/' parts lines, '|' parts pieces within a line, and 'b:' marks
 * bold.
 */
import { expect, test } from 'vitest';
import { CHyperlinkProperty } from '#pravik/common/interaction/CHyperlinkProperty.ts';
import type { Paragraph } from '#pravik/word/paragraph/Paragraph.ts';
import type { Member } from './coEditingMember.ts';
import { Session } from './coEditingSession.ts';
import { body, join, p } from './sharedTexts.ts';

test.each([
  ['at once', false],
  ['a moment later', true],
])('who joins two lines that another joins, and parts %s, keeps what he does next', async (_when, isSeen) => {
  const [a, b] = [await join('a', body), await join('b', body)];
  const session = new Session();
  for (const { select, commands } of [b, a]) {
    // Offset 23 is the end of 'one two three four five', so removing one position forward takes
    // the line end and joins the second line to the first.
    select(0, 23, 0);
    commands.remove(1);
  }
  // Sending here puts the join and its undo into two separate sends. Without it, the single send
  // below carries both.
  if (isSeen) b.shared.Send_Changes(true);
  b.commands.undo();
  b.shared.Send_Changes(true);
  session.take(b);
  a.select(1, 0, 4);
  a.commands.remove(1);
  session.settle([a, b]);
  const text = 'one two three four five|six seven eight nine/eleven/twelve';
  expect([a.text, b.text]).toEqual([text, text]);
});

type Act = 'type' | 'undo' | 'redo';
test.each<[string, [number, number, number], before: Act, after: Act, string]>([
  ['an undo', [1, 7, 0], 'type', 'undo', 'one/six |b:sev/en eight |nine/ten'],
  ['an undo', [1, 2, 9], 'type', 'undo', 'one/si/ight |nine/ten'],
  ['a redo', [1, 7, 0], 'undo', 'redo', 'one/six |b:sev/en eight |nine/ten'],
])('%s after somebody has parted an own link doubles no words: %j', async (_what, place, before, after, text) => {
  // The bold piece ends inside 'seven', so offset 7, after 'six sev', is both a border between
  // pieces and the start of the link made below.
  const bold = '<w:r><w:rPr><w:b/></w:rPr><w:t>sev</w:t></w:r><w:r><w:t>en eight nine</w:t></w:r>';
  const lines = `${p('one')}<w:p><w:r><w:t xml:space="preserve">six </w:t></w:r>${bold}</w:p>${p('ten')}`;
  const [a, b] = [await join('a', lines), await join('b', lines)];
  const session = new Session();
  const link = new CHyperlinkProperty();
  link.put_Value('x');
  // Nine characters from offset 7 are 'en eight ', the words that become the link.
  b.select(1, 7, 9);
  b.document.edit(0, () => b.document.onTarget('AddHyperlink', link));
  b.select(0, 0, 0);
  // With 'type', the later undo takes back only this letter and the link stays. With 'undo', the
  // link itself is taken back here, and the later redo has to restore it in a line that a has
  // parted meanwhile.
  b.commands[before]('B');
  a.select(...place);
  a.commands.enter();
  session.take(a);
  session.tell(b);
  b.commands[after]('B');
  // Read before settling, so that words doubled by the undo or redo itself show up even if the
  // later exchange would level them out.
  const now = b.text;
  session.settle([a, b]);
  expect([now, a.text, b.text]).toEqual([text, text, text]);
});

test('who has begun a new line in place of words stays at its beginning while others write', async () => {
  const [a, b] = [await join('a', body), await join('b', body)];
  const session = new Session();
  // The four characters are 'two ', so Enter leaves 'one ' above and 'three four five' below, with
  // the cursor before 'three'. The Y typed after b's change has to land exactly there.
  a.select(0, 4, 4);
  a.commands.enter();
  b.select(3, 0, 0);
  b.commands.type('X');
  session.take(b);
  session.tell(a);
  a.commands.type('Y');
  expect(a.text.replaceAll('|', '')).toMatch(/^one \/Ythree four/);
});

test('a word chosen by a double click leaves its space to what takes its place, though another writes, and after an undo', async () => {
  const [a, b] = [await join('a', body), await join('b', body)];
  const session = new Session();
  // The selection is 'three ' with its space. Once it is marked as chosen by words, typing '3'
  // must give 'two 3 four' and not 'two 3four'.
  a.select(0, 8, 6);
  a.document.GetCurrentParagraph()!.keepWordsChosen();
  b.select(0, 0, 0);
  b.commands.type('B');
  session.take(b);
  session.tell(a);
  // The second round types over the selection that the undo brought back, so it fails if the undo
  // restores the words but forgets that they were chosen as whole words.
  for (const typed of ['3', 'III']) {
    a.commands.type(typed);
    expect(a.text.replaceAll('|', '').split('/')[0]).toBe(`Bone two ${typed} four five`);
    a.commands.undo();
  }
});

test('the words of two who type at the same place stay whole', async () => {
  const members = [await join('a', body), await join('b', body)] as const;
  const session = new Session();
  for (const { select } of members) select(0, 3, 0);
  for (const letter of 'more') {
    members[0].commands.type(letter);
    members[1].commands.type(letter.toUpperCase());
    // Two rounds are needed for each letter: in the first, members[0] is told before the letter of
    // members[1] has been taken, so he gets it only in the second.
    for (const member of [...members, ...members]) {
      session.tell(member);
      session.take(member);
    }
  }
  session.settle(members);
  // Either word may come first, but letters mixed like 'mMoO' would fail.
  expect(members[0].text).toMatch(/^one(moreMORE|MOREmore) two/);
  expect(members[1].text).toBe(members[0].text);
});

test('words keep their order though two part the same line, and each goes on writing where he was', async () => {
  const line = p('one two three four five');
  const [a, b] = [await join('a', line.repeat(4)), await join('b', line.repeat(4))];
  const session = new Session();
  // Parts a line at the offset in one of two ways: Enter makes two lines, while bold on three
  // letters only splits the line into pieces. The name is then typed at the start of the new line
  // or right behind the bold letters, which marks where the member's cursor was.
  const part = (member: Member, paragraph: number, offset: number, isBold: boolean): void => {
    member.select(paragraph, offset, isBold ? 3 : 0);
    if (isBold) member.commands.bold(true);
    else member.commands.enter();
    if (isBold) member.select(paragraph, offset + 3, 0);
    member.commands.type(member.name.toUpperCase());
  };
  const cases = [
    [false, false, 'one /Btwo /Athree four five'],
    [false, true, 'one twoB /Athree four five'],
    [true, false, 'one /Btwo thrAee four five'],
    [true, true, 'one twoB thrAee four five'],
  ] as const;
  // From the last line on, so that the numbers of the others stay.
  for (let at = cases.length - 1; at >= 0; at--) {
    const [isBold, isOtherBold, text] = cases[at]!;
    part(b, at, 4, isOtherBold);
    part(a, at, 8, isBold);
    // Taking b first puts his change before a's, although a leads the list in settle. Both used
    // offsets of the unparted line, 4 before 'two' and 8 before 'three'.
    session.take(b);
    session.settle([a, b]);
    for (const { commands } of [a, b]) commands.type('!');
    session.settle([a, b]);
    const shown = a.document.Content.slice(at, at + text.split('/').length).map((one) => one.GetText().trimEnd());
    // The '!' typed after the exchange must follow each member's own letter, so 'A' becomes 'A!'
    // and 'B' becomes 'B!'. The spaces before '/' go because the ends of the lines read from the
    // document are trimmed too.
    expect(shown.join('/')).toBe(text.replace(/[AB]/g, '$&!').replaceAll(' /', '/'));
    expect(b.text).toBe(a.text);
  }
});

test.each([true, false])(
  'words stay that one writes into lines which another takes away before he has seen them; else he is told, and can write them again: %s',
  async (isFirst) => {
    const members = [await join('a', body), await join('b', body)] as const;
    const [a, b] = members;
    const session = new Session();
    a.select(1, 4, 0);
    a.commands.type('ew ');
    // The 'n' goes in front of 'ew ', so 'new ' is written in two steps and not from left to
    // right. What is offered back later must still read 'new '.
    a.select(1, 4, 0);
    a.commands.type('n');
    // A line end counts as one position: 'ive' and its end make 4, the second line with its end
    // 21, and 'ten e' 5, together 30. What is left is 'one two three four f' joined to 'leven'.
    b.select(0, 20, 30);
    b.commands.remove(1);
    session.settle(isFirst ? members : [b, a]);
    const text = isFirst ? 'one two three four fnew leven/twelve' : 'one two three four fleven/twelve';
    expect(members.map((one) => one.text.replaceAll('|', ''))).toEqual([text, text]);
    expect(a.told.includes('kwe_onTextRemoved')).toBe(!isFirst);
    if (isFirst) return;
    a.select(1, 0, 3);
    // The offer puts the lost words behind the selected 'twe' without replacing it, which gives
    // 'twenew lve'.
    a.offer!();
    session.settle(members);
    expect(b.text.replaceAll('|', '')).toBe('one two three four fleven/twenew lve');
  },
);

test.each<[how: string, places: number[], isAgain?: boolean, isRedone?: boolean]>([
  ['', [3]],
  [', though the other has taken that back and made it again', [3], false, true],
  [', though the other drags them on', [3, 1]],
  [', though the other leaves them in their line', [0]],
  [', though he had taken back that he dragged them to another line', [3], true],
])(
  'words that two drag elsewhere at the same moment are there once, where the first one put them%s',
  async (_how, places, isAgain = false, isRedone = false) => {
    const [a, b] = [await join('a', body), await join('b', body)];
    const session = new Session();
    const drag = ({ select, document }: Member, indexes: readonly number[]): void => {
      select(0, 4, 4);
      // The words stay selected after a drop, so the next pass drags the same words on from where
      // they landed.
      for (const index of indexes) {
        const Paragraph = document.Content[index] as Paragraph;
        document.dropSelectedText({ Paragraph, ContentPos: Paragraph.Get_StartPos() }, false);
      }
    };
    if (isAgain) {
      drag(a, [1]);
      a.commands.undo();
    }
    drag(a, [2]);
    drag(b, places);
    // Undo followed by redo makes the drag a redone change rather than a first one, and it must
    // still give way to a's.
    if (isRedone) for (const again of [b.commands.undo, b.commands.redo]) again();
    session.settle([a, b]);
    const text = 'one three four five/six seven eight nine/two |ten eleven/twelve';
    expect([a.text, b.text]).toEqual([text, text]);
    expect(b.told).toContain('kwe_onOverruled');
    // Nobody can bring back what would put them there twice.
    b.offer?.();
    b.commands.redo();
    session.settle([a, b]);
    expect([a.text, b.text]).toEqual([text, text]);
  },
);

test.each([
  [true, true],
  [true, false],
  [false, true],
])('so are they where changes are tracked: %s, %s', async (...tracked) => {
  const [a, b] = [await join('a', body), await join('b', body)];
  for (const [at, { select, document }] of [a, b].entries()) {
    document.SetLocalTrackRevisions(tracked[at]!);
    // Both select 'two ' but drop it before different lines, a before 'ten' and b before 'twelve'.
    // As a is settled first, his place wins.
    select(0, 4, 4);
    const Paragraph = document.Content[2 + at] as Paragraph;
    document.dropSelectedText({ Paragraph, ContentPos: Paragraph.Get_StartPos() }, false);
  }
  new Session().settle([a, b]);
  // Accepting everything removes words that are only marked as deleted and keeps the inserted
  // ones, so a plain text comparison can show whether 'two ' is there once.
  a.document.AcceptAllRevisionChanges();
  expect(a.text.replaceAll('|', '')).toBe('one three four five/six seven eight nine/two ten eleven/twelve');
  expect(b.told).toContain('kwe_onOverruled');
});

test.each([
  [
    'the drag stands where others have brought all of that back',
    0,
    'Yone three four five/six seven eight nine/ten eleven/Xtwo |twelve',
  ],
  [
    'the others go back where another deletes one of them',
    6,
    'Yone |b:two| four five/six seven eight nine/ten eleven/X|twelve',
  ],
])('of words that somebody drags, %s', async (_what, deleted, text) => {
  const members = [await join('a', body), await join('b', body), await join('c', body)] as const;
  const [a, b, c] = members;
  const session = new Session();
  // The number is both a switch and a length: 0 means that nothing is deleted later and c drags
  // 'two ', while 6 means that c drags 'two three ', of which a later deletes the six characters
  // 'three '.
  c.select(0, 4, deleted ? 10 : 4);
  const Paragraph = c.document.Content[3] as Paragraph;
  c.document.dropSelectedText({ Paragraph, ContentPos: Paragraph.Get_StartPos() }, false);
  c.select(3, 0, 0);
  c.commands.type('X');
  a.select(0, 4, 10);
  a.commands.remove(1);
  session.take(a);
  session.tell(b);
  b.select(0, 0, 0);
  b.commands.type('Y');
  session.take(b);
  session.tell(a);
  a.commands.undo();
  if (deleted) {
    // The Y that b wrote has moved everything by one, so 'two' now starts at 5 and 'three ' at 9.
    a.select(0, 5, 3);
    a.commands.bold(true);
    a.select(0, 9, deleted);
    a.commands.remove(1);
  }
  session.settle(members);
  expect(members.map((member) => member.text)).toEqual([text, text, text]);
});

test('words that somebody has dragged away come back without the one that another deletes, though he has moved their line since', async () => {
  const [a, b] = [await join('a', body), await join('b', body)];
  const Paragraph = a.document.Content[3] as Paragraph;
  // The first pass drags all 23 characters of the first line. The second takes the one position
  // left in that emptied line, its end, and so moves the line itself.
  for (const length of [23, 1]) {
    a.select(0, 0, length);
    a.document.dropSelectedText({ Paragraph, ContentPos: Paragraph.Get_StartPos() }, false);
  }
  b.select(0, 4, 4);
  b.commands.remove(1);
  new Session().settle([b, a]);
  expect(a.text).toBe(b.text);
  expect(a.text.replaceAll('|', '')).toContain('one three four five');
});

test('what somebody writes where he has dragged words away stays whole when these come back', async () => {
  const [a, b] = [await join('a', body), await join('b', body)];
  a.select(1, 10, 0);
  a.commands.type('AB');
  // With 'AB' put in at 10, 'eight nine' starts at 12 and is ten characters long. The drag leaves
  // 'six seven AB', and 'XYZ' then continues it.
  a.select(1, 12, 10);
  const [Paragraph] = a.document.Content as [Paragraph];
  a.document.dropSelectedText({ Paragraph, ContentPos: Paragraph.Get_StartPos() }, false);
  a.select(1, 12, 0);
  a.commands.type('XYZ');
  // In b's untouched line, 16 to 20 is 'nine'. This deletion comes first and makes a's drag give
  // way, so 'eight ' returns behind the whole of 'ABXYZ', not between 'AB' and 'XYZ'.
  b.select(1, 16, 4);
  b.commands.remove(1);
  new Session().settle([b, a]);
  const text = 'one two three four five/six seven ABXYZeight /ten eleven/twelve';
  expect([a.text, b.text].map((one) => one.replaceAll('|', ''))).toEqual([text, text]);
});

test('words are there once that one drags elsewhere and deletes there, though another has dragged them first', async () => {
  const [a, b] = [await join('a', body), await join('b', body)];
  const session = new Session();
  for (const [index, { select, document }] of [a, b].entries()) {
    select(0, 4, 4);
    const Paragraph = document.Content[2 + index] as Paragraph;
    document.dropSelectedText({ Paragraph, ContentPos: Paragraph.Get_StartPos() }, false);
  }
  // The dropped words are still selected, so this deletes b's copy. Undoing that after the
  // exchange must not add a second 'two ' beside the one a has dropped.
  b.commands.remove(1);
  session.settle([a, b]);
  b.commands.undo();
  session.settle([a, b]);
  const text = 'one three four five/six seven eight nine/two |ten eleven/twelve';
  expect([a.text, b.text]).toEqual([text, text]);
});

test('lines stay whole where a drag gives way, though he has put a new line in place of the words and has gone on there', async () => {
  const [a, b] = [await join('a', body), await join('b', body)];
  const session = new Session();
  const [first] = a.document.Content as [Paragraph];
  // Six positions from the end of the second line are that line end and 'ten e'. Dropping them at
  // the start of the document carries a line break along, and Enter then replaces them with a new
  // one.
  a.select(1, 20, 6);
  a.document.dropSelectedText({ Paragraph: first, ContentPos: first.Get_StartPos() }, false);
  a.commands.enter();
  a.select(1, 4, 3);
  a.commands.bold(true);
  b.select(2, 1, 0);
  b.commands.remove(1);
  session.settle([b, a]);
  const text = 'one |b:two| three four five/six seven eight nine/tn eleven/twelve';
  expect([a.text, b.text]).toEqual([text, text]);
});

test('who parts a line whose end another replaces together with the next one has what remains below', async () => {
  const [a, b] = [await join('a', body), await join('b', body)];
  const session = new Session();
  b.select(1, 20, 2);
  b.commands.type('XYZ');
  // The 14 positions are a line end, 'ten eleven', another line end and 'tw', so a gets
  // 'nineWelve'. This overlaps the two positions b replaced and the line he then parts after 'X',
  // where 'YZ' must stay below.
  a.select(1, 20, 14);
  a.commands.type('W');
  b.select(1, 21, 0);
  b.commands.enter();
  session.take(a);
  session.settle([b, a]);
  const text = 'one two three four five/six seven eight nineX/YZWelve';
  expect([a.text, b.text].map((one) => one.replaceAll('|', ''))).toEqual([text, text]);
});

test.each([
  ['elsewhere', 3, 'b:one two |thXree|b: four five/six seven eight nine/ten eleven/Ytwelve'],
  ['in the same line', 0, 'b:Yone two th|X|b:ree four five/six seven eight nine/ten eleven/twelve'],
])(
  'what somebody writes in a word that his undo has set apart is there, though another writes %s before he hears of it',
  async (_where, line, text) => {
    const [a, b] = [await join('a', body), await join('b', body)];
    const session = new Session();
    b.select(0, 8, 5);
    b.commands.remove(1);
    session.settle([b, a]);
    // Without 'three' the line has 18 characters, so 19 includes its end. The undo below brings
    // the word back into text that has turned bold meanwhile.
    a.select(0, 0, 19);
    a.commands.bold(true);
    session.settle([a, b]);
    b.commands.undo();
    b.select(0, 10, 0);
    b.commands.type('X');
    a.select(line, 0, 0);
    a.commands.type('Y');
    session.take(a);
    session.settle([b, a]);
    expect([a.text, b.text]).toEqual([text, text]);
  },
);

test('the rest of a line comes back behind the words before it where a drag gives way to who has written these', async () => {
  const [a, b] = [await join('a', body), await join('b', body)];
  // Covers ' nine', a line end, 'ten eleven', another line end and 't', 18 positions in all. The
  // change a makes also takes the last line end and 't', so this drag has to give way, while the
  // empty line b adds on top stays.
  b.select(1, 15, 18);
  const Paragraph = b.document.Content[0] as Paragraph;
  b.document.dropSelectedText({ Paragraph, ContentPos: Paragraph.placeAtDistance(3) }, false);
  b.select(0, 0, 0);
  b.commands.enter();
  a.select(2, 10, 4);
  a.commands.type('X');
  new Session().settle([a, b]);
  const text = '/one two three four five/six seven eight nine/ten elevenXlve';
  expect([a, b].map((one) => one.text.replaceAll('|', ''))).toEqual([text, text]);
});

test('who writes where he had dropped words that went back to another writes on there', async () => {
  const [a, b] = [await join('a', body), await join('b', body)];
  const session = new Session();
  b.select(3, 0, 4);
  const [Paragraph] = b.document.Content as [Paragraph];
  b.document.dropSelectedText({ Paragraph, ContentPos: Paragraph.placeAtDistance(7) }, false);
  b.select(1, 0, 0);
  b.commands.type('X');
  a.select(3, 0, 6);
  a.commands.type('Y');
  session.take(a);
  // From here on b's drag of 'twel' has given way, since a has replaced all of 'twelve'. The
  // offsets below therefore count in a first line without the dropped letters.
  session.tell(b);
  a.select(0, 7, 6);
  a.commands.bold(true);
  a.commands.type('Z');
  b.select(0, 8, 5);
  b.commands.bold(true);
  b.select(0, 10, 0);
  b.commands.type('W');
  // Removes ' th' and leaves b's W before 'ree'. As a has replaced ' three' with Z, only Z and W
  // remain between 'two' and ' four'.
  b.select(0, 7, 3);
  b.commands.remove(1);
  session.settle([a, b]);
  const text = 'one twoZW four five/Xsix seven eight nine/ten eleven/Y';
  expect([a.text, b.text].map((one) => one.replaceAll(/\||b:/g, ''))).toEqual([text, text]);
});

test.each<[what: string, change: (member: Member) => void, text: string]>([
  ['writes', ({ commands }) => commands.type('Z'), 'Z'],
  ['puts a link', ({ commands }) => commands.link(), 'https://a.org'],
])(
  'who writes in place of letters that have gone back there replaces just these, though another %s between them',
  async (_what, change, text) => {
    const [a, b] = [await join('a', body), await join('b', body)];
    const session = new Session();
    a.select(0, 4, 3);
    a.commands.type('X');
    session.take(a);
    b.select(0, 4, 9);
    const Paragraph = b.document.Content[3] as Paragraph;
    b.document.dropSelectedText({ Paragraph, ContentPos: Paragraph.Get_StartPos() }, false);
    b.select(1, 0, 0);
    b.commands.type('Y');
    session.tell(b);
    // Told of a's X, b has 'one X three' again, where 9 and 10 are the last two letters of
    // 'three'. W may replace only these, although a puts something after the 't', which gives
    // 'tZhrW'.
    b.select(0, 9, 2);
    b.commands.type('W');
    a.select(0, 7, 0);
    change(a);
    session.settle([a, b]);
    const all = `one X t${text}hrW four five/Ysix seven eight nine/ten eleven/twelve`;
    expect([a.text, b.text].map((one) => one.replaceAll('|', ''))).toEqual([all, all]);
  },
);

test('who writes at the beginning of a line in place of words that went back to another is still there', async () => {
  const [a, b] = [await join('a', body), await join('b', body)];
  const session = new Session();
  for (const [{ select, document }, at] of [
    [a, 2],
    [b, 3],
  ] as const) {
    select(0, 4, 4);
    const Paragraph = document.Content[at] as Paragraph;
    document.dropSelectedText({ Paragraph, ContentPos: Paragraph.Get_StartPos() }, false);
  }
  // Deletes the words b has just dropped and types X in their place. When a's drag wins and 'two '
  // belongs before 'ten', the X must remain before 'twelve'.
  b.select(3, 0, 4);
  b.commands.remove(1);
  b.commands.type('X');
  session.settle([a, b]);
  expect([a, b].map(({ text }) => text.replaceAll('|', ''))).toEqual(
    Array(2).fill('one three four five/six seven eight nine/two ten eleven/Xtwelve'),
  );
});

test('words stay that somebody writes in a control that he has just dragged elsewhere, while others write', async () => {
  const [a, b] = [await join('a', body), await join('b', body)];
  const session = new Session();
  a.select(1, 0, 0);
  a.commands.type('X');
  session.take(a);
  b.select(0, 4, 3);
  b.document.addControl('text');
  const Paragraph = b.document.Content[3] as Paragraph;
  b.document.dropSelectedText({ Paragraph, ContentPos: Paragraph.placeAtDistance(1) }, false);
  // The dropped control is still selected, so Y takes the place of its 'two'. It stands after the
  // 't' of 'twelve', hence 'tYwelve', and has to outlive what b is told next.
  b.commands.type('Y');
  session.tell(b);
  expect(b.text.replaceAll('|', '')).toMatch(/Xsix.*tYwelve$/);
});

test('the cursor stays behind words that another has replaced and brought back', async () => {
  const [a, b] = [await join('a', body), await join('b', body)];
  const session = new Session();
  a.select(0, 6, 0);
  // The ten characters 'e two thre' surround a's cursor after 'tw'. Replacing and restoring them
  // must leave it there and not move it to an edge of the range.
  b.select(0, 2, 10);
  b.commands.type('X');
  b.commands.undo();
  session.take(b);
  session.tell(a);
  a.commands.type('Y');
  expect(a.text.replaceAll('|', '')).toMatch(/^one twYo three/);
});

test('the cursor stays before the word that it is at, though another replaces what was before that', async () => {
  const [a, b] = [await join('a', body), await join('b', body)];
  const session = new Session();
  a.select(3, 2, 4);
  a.commands.remove(1);
  a.commands.type('XYZ');
  // Replaces 'welv', of which a has kept only the 'w' before his cursor. Once a has deleted his X,
  // the cursor stands between 'w' and 'YZ', so losing the 'w' must not carry it past 'YZ'.
  b.select(3, 1, 4);
  b.commands.type('AB');
  session.take(b);
  a.select(3, 2, 0);
  a.commands.remove(1);
  session.tell(a);
  expect(a.document.getTextAfterCursor(2)).toBe('YZ');
});

test('the cursor stays where another cuts words around it out of a line that was parted and joined again', async () => {
  const [a, b] = [await join('a', body), await join('b', body)];
  const session = new Session();
  a.select(0, 2, 0);
  a.commands.type('XYZ');
  // With 'XYZ' put in, offset 10 is right behind 'two'. Parting and undoing there leaves the text
  // as it was, but the place has gone through a split and a join.
  a.select(0, 10, 0);
  a.commands.enter();
  a.commands.undo();
  // Cuts 'two th', with a's cursor inside it, so the cursor must end up between 'YZe ' and 'ree'.
  b.select(0, 4, 6);
  b.commands.cut();
  session.take(b);
  session.tell(a);
  expect([a.document.getTextBeforeCursor(4), a.document.getTextAfterCursor(3)]).toEqual(['YZe ', 'ree']);
});

test('the cursor stays between two lines that he has joined while another replaced all of the first one', async () => {
  const [a, b] = [await join('a', body), await join('b', body)];
  const session = new Session();
  b.select(1, 0, 20);
  b.commands.type('X');
  // Removing backwards from the start of 'ten eleven' joins it to the line above. The cursor then
  // stands between the lines, and b's X for the whole upper one must come before it.
  a.select(2, 0, 0);
  a.commands.remove(-1);
  session.take(b);
  session.tell(a);
  a.commands.type('Y');
  expect(a.text.replaceAll('|', '')).toContain('XYten');
});

test('the cursor stays at the end of a line with a comment while another joins the next one to it', async () => {
  const [a, b] = [await join('a', body), await join('b', body)];
  const session = new Session();
  b.select(2, 10, 4);
  b.commands.remove(1);
  session.take(b);
  a.select(2, 10, 0);
  a.commands.comment();
  // Puts the cursor back at the line end after the comment was added, the place where b's removal
  // of the line end and 'twe' makes 'lve' follow.
  a.select(2, 10, 0);
  session.tell(a);
  a.commands.type('X');
  expect(a.text.replaceAll('|', '')).toMatch(/ten elevenXlve$/);
});

test('nobody hears that his place is gone where another has joined the rest of his line, in bold, to those around it', async () => {
  const [a, b] = [await join('a', body), await join('b', body)];
  const session = new Session();
  b.select(2, 6, 0);
  a.select(2, 4, 6);
  a.commands.bold(true);
  a.select(2, 10, 0);
  a.commands.remove(1);
  // Seven positions from 18 are 'ne', the line end and 'ten '. The letters 'eleven' around b's
  // cursor survive in another line and in bold, so his place still exists and Y must land after
  // 'el'.
  a.select(1, 18, 7);
  a.commands.type('X');
  session.take(a);
  session.tell(b);
  b.commands.type('Y');
  expect([b.told.includes('kwe_onPlaceRemoved'), b.text.replaceAll(/b:|\|/g, '')]).toEqual([
    false,
    'one two three four five/six seven eight niXelYeventwelve',
  ]);
});

test('nobody hears that his words are gone where another has only taken away the end of his new line', async () => {
  const [a, b] = [await join('a', body), await join('b', body)];
  // Replaces 'en eleven', the line end and 'tw' by a new line, leaving 't' above and 'elve' below.
  b.select(2, 1, 12);
  b.commands.enter();
  a.select(2, 10, 1);
  a.commands.type('X');
  // The X counts here as well: a line end, 'ten eleven', X and 'tw' make 14. Nearly everything
  // around b's new line goes, yet the break itself stays between 'nineY' and 'elve', so b is not
  // told of lost text.
  a.select(1, 20, 14);
  a.commands.type('Y');
  new Session().settle([a, b]);
  expect([b.told.includes('kwe_onTextRemoved'), b.text.replaceAll('|', '')]).toEqual([
    false,
    'one two three four five/six seven eight nineY/elve',
  ]);
});
