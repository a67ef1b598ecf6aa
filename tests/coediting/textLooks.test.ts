/*
 * Checks what becomes of text, looks, lists, styles and tracked suggestions when two members
 * change one document at the same time and then undo or redo. As a rule they join with the same
 * body, select places and run commands apart, then Session.take lets one go first and
 * Session.settle brings them together. What is compared is a compact text: '/' parts paragraphs,
 * '|' parts runs, and a run may open with marks such as b: for bold, 20: for a size, + or - for a
 * suggestion. Comparing binaries as well catches differences that this text does not show.
 */
import { expect, test } from 'vitest';
import { para_Hyperlink } from '#pravik/common/base/codes/paraItems.ts';
import { reviewtype_Common } from '#pravik/common/base/codes/textFormatting.ts';
import type { ParaHyperlink } from '#pravik/word/fields/ParaHyperlink.ts';
import type { Paragraph } from '#pravik/word/paragraph/Paragraph.ts';
import type { Member } from './coEditingMember.ts';
import { Session } from './coEditingSession.ts';
import { body, bold, join, p, start, wrap } from './sharedTexts.ts';

// Offset 5 lies in 'recieve'. Equal words become one, and with tracking on the wrong word is
// struck out once beside a single insertion. Different words both stay: each member puts in his
// own name, and the two stand side by side as 'ba'.
test.each<[what: string, change: (member: Member) => void, text: string]>([
  ['choose the same word', ({ document }) => document.ReplaceCurrentWord(0, 'receive'), 'we receive it'],
  [
    'suggest the same word',
    ({ document }) => {
      document.SetLocalTrackRevisions(true);
      document.ReplaceCurrentWord(0, 'receive');
    },
    'we |+receive|-recieve| it',
  ],
  ['choose different words', ({ document, name }) => document.ReplaceCurrentWord(0, name), 'we ba it'],
])('two who %s in place of a wrong one at once have each word once', async (_what, change, text) => {
  const members = [await join('a', p('we recieve it')), await join('b', p('we recieve it'))];
  for (const member of members) {
    member.select(0, 5, 0);
    change(member);
  }
  new Session().settle(members);
  expect(members.map((member) => member.text)).toEqual([text, text]);
  expect(members[0]!.binary).toBe(members[1]!.binary);
});

// The numbers are paragraph, offset and length, and a break between paragraphs counts as one. In
// the first case 'o ' goes from 'two three'; the 19 from offset 5 are then the 16 characters left
// in the line, the break and 'si'. The bold from 3 to 5 ends just where that begins. In the second
// case the bold covers 'ine', a break and 'te', so it overlaps the 'ne', break and 't' that the
// first step takes.
test.each<
  [where: string, removed: readonly (readonly [number, number, number])[], formatted: [number, number, number]]
>([
  [
    'before it',
    [
      [0, 6, 2],
      [0, 5, 19],
    ],
    [0, 3, 2],
  ],
  [
    'in it and behind it',
    [
      [1, 18, 4],
      [0, 20, 7],
    ],
    [1, 17, 6],
  ],
])(
  'text that was removed in two steps keeps its order, though somebody has formatted words %s',
  async (_where, removed, formatted) => {
    const [a, b] = [await join('a', body), await join('b', body)];
    const session = new Session();
    for (const place of removed) {
      a.select(...place);
      a.commands.remove(1);
      session.take(a);
    }
    b.select(...formatted);
    b.commands.bold(true);
    session.settle([a, b]);
    for (let step = 0; step < 2; step++) {
      a.commands.undo();
      session.settle([a, b]);
    }
    expect(a.text.replace(/b:|\|/g, '')).toBe('one two three four five/six seven eight nine/ten eleven/twelve');
    expect(b.text).toBe(a.text);
  },
);

test('words that two format at once have both looks, and keep the one that only the other takes back', async () => {
  const [a, b] = [await join('a', body), await join('b', body)];
  const session = new Session();
  a.select(0, 8, 5);
  a.commands.bold(true);
  b.select(0, 4, 9);
  b.commands.look({ Bold: true, FontSize: 20 });
  session.settle([a, b]);
  // Both made 'three' bold. The undo by b has to take his size from both words and his bold from
  // 'two', while the bold that a gave to 'three' holds.
  expect(a.text).toMatch(/^one \|b20:two \|b20:three\| four five\//);
  a.select(1, 0, 0);
  a.commands.type('X');
  session.settle([a, b]);
  b.commands.undo();
  session.settle([a, b]);
  expect(b.text).toMatch(/^one two \|b:three\| four five\/X/);
});

// Places are offset and length in the first line. In the last case 'e two th' goes while 'o thr'
// becomes bold, so 'o th' has to come back bold, whereas the 'r' was there all the time.
test.each<[what: string, removed: readonly [number, number], formatted: readonly [number, number], text: string]>([
  ['a word', [4, 3], [4, 3], 'one TWO three four five'],
  ['more than the word', [4, 3], [2, 8], 'onE TWO THree four five'],
  ['a part of the words', [2, 8], [6, 5], 'one twO THRee four five'],
])(
  'who makes %s bold that another takes away at that moment finds it so once it is back',
  async (_, removed, bold, wanted) => {
    const [a, b] = [await join('a', body), await join('b', body)];
    const session = new Session();
    a.select(0, ...removed);
    a.commands.remove(1);
    session.take(a);
    b.select(0, ...bold);
    b.commands.bold(true);
    // Writes bold text in capitals and leaves out run borders, so the expected line does not
    // depend on how runs are cut: 'one |b:two| three' reads 'one TWO three'.
    const read = ({ text }: Member): string =>
      text
        .replace(/b:([^|/]*)/g, (_, word: string) => word.toUpperCase())
        .replaceAll('|', '')
        .split('/')[0]!;
    for (const [member, step, text] of [
      [a, 'undo', wanted],
      [b, 'undo', 'one two three four five'],
      [b, 'redo', wanted],
    ] as const) {
      session.settle([a, b]);
      member.commands[step]();
      session.settle([a, b]);
      expect([a, b].map(read)).toEqual([text, text]);
    }
  },
);

test('who brings words back and gives them another size keeps it, whatever size others gave them at the moment they went', async () => {
  const [a, b] = [await join('a', body), await join('b', body)];
  const session = new Session();
  a.select(0, 4, 3);
  a.commands.remove(1);
  session.take(a);
  b.select(0, 4, 3);
  b.commands.look({ FontSize: 20 });
  session.settle([a, b]);
  a.commands.undo();
  // By now the size 20 has come to a for a word that is away. He brings the word back and gives it
  // 30 before anybody settles, so both steps reach b together.
  a.select(0, 4, 3);
  a.commands.look({ FontSize: 30 });
  session.settle([a, b]);
  expect([a, b].map(({ text }) => text.split('/')[0])).toEqual(Array(2).fill('one |30:two| three four five'));
});

test('text that comes back has its own look, whatever look others have given to the whole meanwhile', async () => {
  const [a, b] = [await join('a', body), await join('b', body)];
  const session = new Session();
  a.select(0, 4, 4);
  a.commands.remove(1);
  session.settle([a, b]);
  b.select(0, 0, 19);
  b.commands.bold(true);
  session.settle([a, b]);
  expect(a.text).toMatch(/^b:one three four five\//);
  a.commands.undo();
  session.settle([a, b]);
  expect(a.text).toMatch(/^b:one \|two \|b:three four five\//);
  expect(b.text).toBe(a.text);
  a.commands.redo();
  session.settle([a, b]);
  expect(a.text.replaceAll('|b:', '')).toMatch(/^b:one three four five\//);
  expect(b.text).toBe(a.text);
});

test('a look that was given and taken back while text was away is with nobody once that comes back', async () => {
  const [a, b] = [await join('a', body), await join('b', body)];
  const session = new Session();
  a.select(0, 0, 23);
  a.commands.remove(1);
  session.take(a);
  b.select(0, 0, 23);
  b.commands.bold(true);
  b.commands.undo();
  // Typing in the next paragraph gives b a step to undo below, as his bold has already been taken
  // back by then.
  b.select(1, 0, 0);
  b.commands.type('X');
  session.settle([a, b]);
  for (const { commands } of [b, a]) commands.undo();
  session.take(b);
  session.settle([a, b]);
  expect([a.text, b.text].map((text) => text.split('/')[0])).toEqual(Array(2).fill('one two three four five'));
});

test('a line has its words and their looks when two take back what they have made of one word', async () => {
  const [a, b] = [await join('a', body), await join('b', body)];
  const session = new Session();
  b.select(0, 8, 5);
  b.commands.bold(true);
  // A formula at offset 12 cuts 'three' in two for a, while b makes the same word bold as a whole.
  a.select(0, 12, 0);
  a.document.AddParaMath(0);
  session.settle([a, b]);
  for (const member of [a, b]) {
    member.commands.undo();
    session.settle([a, b]);
  }
  expect(a.text.replaceAll('|', '')).toMatch(/^one two three four five\//);
  // What has parted the line is gone, what another has made bold since is not.
  a.select(0, 8, 0);
  a.document.AddParaMath(0);
  session.settle([a, b]);
  b.select(0, 0, 30);
  b.commands.bold(true);
  session.settle([a, b]);
  a.commands.undo();
  session.settle([a, b]);
  expect(a.text.replace(/\|b:/g, '')).toMatch(/^b:one two three four five\//);
  expect(b.text).toBe(a.text);
});

test('a look is as at first once all is taken back, though one had to give way with his and has given another', async () => {
  const [a, b] = [await join('a', body), await join('b', body)];
  const session = new Session();
  const { binary } = a;
  b.commands.align(1);
  a.commands.align(2);
  // Here a goes first, so the 1 of b gives way to 2, and b then sets 0. His two undos cover the
  // alignment that gave way and the later one, and neither may leave a trace in the binary.
  session.take(a);
  session.take(b);
  b.commands.align(0);
  a.commands.undo();
  session.settle([a, b]);
  for (let step = 0; step < 2; step++) b.commands.undo();
  session.settle([a, b]);
  expect([a.binary === binary, b.binary === binary]).toEqual([true, true]);
});

/**
 * Paragraph index, offset in it and length, as select takes them. The length may run on into the
 * next paragraphs.
 */
type Place = Parameters<Member['select']>;

// The last two texts are what is left after both changes, and after a has undone his. Where both
// delete, a takes 15 characters of the first line, the break and 'six seve'; b takes 'ven eight
// nine', the break and 'te'. Undoing the deletion by a brings 'six seve' back whole, with the 've'
// that both had deleted, and it meets the 'n eleven' that b has left: 'six seven eleven'.
test.each<
  [
    what: string,
    first: readonly [Place, (member: Member) => void],
    second: readonly [Place, (member: Member) => void],
    both: string,
    withoutFirst: string,
  ]
>([
  [
    'form and field',
    [[0, 4, 3], bold],
    [[0, 4, 3], wrap],
    'one |b:two| three four five/six seven eight nine/ten eleven/twelve(two)',
    'one |two| three four five/six seven eight nine/ten eleven/twelve(two)',
  ],
  [
    'a new line in a word that gets a form',
    [[0, 6, 0], ({ commands }) => commands.enter()],
    [[0, 4, 3], bold],
    'one |b:tw/b:o| three four five/six seven eight nine/ten eleven/twelve',
    'one |b:two| three four five/six seven eight nine/ten eleven/twelve',
  ],
  [
    'a field, and the form of a word in it',
    [[0, 4, 9], wrap],
    [[0, 8, 2], bold],
    'one |two |b:th|ree| four five/six seven eight nine/ten eleven/twelve(two three)',
    'one two |b:th|ree four five/six seven eight nine/ten eleven/twelve',
  ],
  [
    'words of several lines that both delete in part',
    [[0, 8, 24], ({ commands }) => void commands.type('X')],
    [[1, 6, 17], ({ commands }) => void commands.remove(1)],
    'one two Xn eleven/twelve',
    'one two three four five/six seven eleven/twelve',
  ],
  [
    'a form, and some of its letters deleted',
    [[0, 4, 3], bold],
    [[0, 5, 2], ({ commands }) => void commands.remove(1)],
    'one |b:t| three four five/six seven eight nine/ten eleven/twelve',
    'one t three four five/six seven eight nine/ten eleven/twelve',
  ],
])('of what two do to the same words at once nothing is lost, and each takes back his own: %s', async (...row) => {
  const [, first, second, both, withoutFirst] = row;
  const [a, b] = [await join('a', body), await join('b', body)];
  const session = new Session();
  for (const [member, [place, change]] of [
    [a, first],
    [b, second],
  ] as const) {
    member.select(...place);
    change(member);
  }
  session.take(a);
  const settled = (): string => {
    session.settle([a, b]);
    expect(a.binary === b.binary).toBe(true);
    const fields = a.document.GetAllContentControls().map((control) => `(${control.GetInnerText()})`);
    return a.text + fields.join('');
  };
  // How a text is parted into runs says nothing where they look alike.
  const plain = (text: string): string => text.replace(/\|(?!b:)/g, '');
  // The expected text goes through plain as well, which drops a border unless bold starts behind
  // it, so '|b:two| three' and '|b:two three' count as the same.
  expect(plain(settled())).toBe(plain(both));
  a.commands.undo();
  expect(plain(settled())).toBe(plain(withoutFirst));
  b.commands.undo();
  expect(plain(settled())).toBe(start);
  for (const { commands } of [b, a]) {
    commands.redo();
    session.settle([a, b]);
  }
  expect(plain(settled())).toBe(plain(both));
});

test.each([false, true])(
  'both halves of a parted line have the form that another gives it at the same moment: %s',
  async (isFirst) => {
    const [a, b] = [await join('a', body), await join('b', body)];
    const session = new Session();
    const formsOf = ({ document }: Member): unknown[] =>
      document.GetAllParagraphs({ All: true }).map(({ Pr }) => [Pr.Jc, Pr.NumPr?.Lvl]);
    const before = formsOf(a);
    a.select(0, 7, 0);
    a.commands.enter();
    // The first break has moved 'ten eleven' from index 2 to 3 for a, whereas b still finds it at
    // 2 below.
    a.select(3, 3, 0);
    a.commands.enter();
    b.select(0, 3, 0);
    b.commands.align(2);
    b.select(2, 3, 0);
    b.commands.list('bullet');
    session.settle(isFirst ? [a, b] : [b, a]);
    const plain = [undefined, undefined];
    const aligned = [2, undefined];
    const listed = [undefined, 0];
    // Four paragraphs and two breaks make six: the halves of the first are aligned, the halves of
    // the third are in the list, and the two that nobody parted have neither.
    for (const member of [a, b]) expect(formsOf(member)).toEqual([aligned, aligned, plain, listed, listed, plain]);
    // List and alignment are taken back while the lines are still parted, so both halves have to
    // lose them before a joins the lines again.
    for (const { commands } of [b, b, a, a]) {
      commands.undo();
      session.settle([a, b]);
    }
    for (const member of [a, b]) expect(formsOf(member)).toEqual(before);
  },
);

test('the first letter of a line, made large, is there again once that is taken back', async () => {
  const a = await join('a', body);
  a.select(0, 0, 0);
  a.document.AddDropCap(1);
  expect(a.text).toMatch(/one\/?|ne two/);
  a.commands.undo();
  expect(a.text).toBe(start);
});

test('of two who give something the same look at the same moment, the first has it, and all words stay', async () => {
  const members = [await join('a', body), await join('b', body)] as const;
  const [a, b] = members;
  const session = new Session();
  a.select(0, 0, 3);
  a.commands.bold(true);
  a.commands.align(1);
  a.select(1, 4, 0);
  a.commands.type('A');
  // The later paragraph comes first, because the break that b makes in the earlier one would move
  // its index.
  for (const [paragraph, align] of [
    [1, 0],
    [0, 2],
  ] as const) {
    b.select(paragraph, 5, 0);
    b.commands.align(align);
    b.commands.type('B');
    b.commands.enter();
    b.commands.type('C');
  }
  session.settle(members);
  expect(a.text).toBe(b.text);
  expect(a.text).toMatch(/^b:one\| .*B\/C.*A.*B\/C/);
  const alignments = (b.document.Content as Paragraph[]).map(({ Pr }) => Pr.Jc);
  // The breaks by b put the first half of the old second paragraph at index 2. Both aligned the
  // first paragraph, and the 1 of a holds; only b aligned the second, so his 0 stays.
  expect([alignments[0], alignments[2]]).toEqual([1, 0]);
});

test('of two who change one level of a list at the same moment, the first has it, and different levels have room', async () => {
  const members = [await join('a', body), await join('b', body)] as const;
  const [a, b] = members;
  const session = new Session();
  a.select(0, 0, 3);
  a.commands.list('number');
  session.settle(members);
  const listOf = ({ document }: Member) =>
    document.GetNumbering().GetNum((document.Content[0] as Paragraph).GetNumPr()!.NumId!)!;
  const starts = (): unknown[] => members.map((member) => [0, 1].map((level) => listOf(member).GetLvl(level)!.Start));
  const start = (member: Member, level: number, first: number): void => {
    member.document.edit(0, () => listOf(member).SetLvlStart(level, first));
  };
  // Both set level 0, and 5 beats 7. Further down, 3 for level 0 and 8 for level 1 do not compete,
  // and the undo by a leads back to 5 without touching the 8.
  start(a, 0, 5);
  start(b, 0, 7);
  session.settle(members);
  expect(starts()).toEqual([
    [5, 1],
    [5, 1],
  ]);
  start(a, 0, 3);
  start(b, 1, 8);
  session.settle(members);
  expect(starts()).toEqual([
    [3, 8],
    [3, 8],
  ]);
  a.commands.undo();
  session.settle(members);
  expect(starts()).toEqual([
    [5, 8],
    [5, 8],
  ]);
});

test('two looks that one paragraph gets at the same moment stand beside each other, and each goes alone', async () => {
  const members = [await join('a', body), await join('b', body)] as const;
  const [a, b] = members;
  const session = new Session();
  const looks = (): unknown[] => [(b.document.Content[0] as Paragraph).Pr.Jc, b.text.split('/')[0], a.text === b.text];
  a.select(0, 0, 3);
  a.commands.bold(true);
  a.commands.align(2);
  b.select(0, 0, 3);
  b.commands.look({ FontSize: 20 });
  session.settle(members);
  expect(looks()).toEqual([2, 'b20:one| two three four five', true]);
  // The two undos take back the alignment and then the bold of a; the size that b gave to the same
  // word has to stay.
  for (const _ of [1, 2]) a.commands.undo();
  session.settle(members);
  expect(looks()).toEqual([undefined, '20:one| two three four five', true]);
  // Of the same look, only one holds. The other can be had once it is gone.
  a.commands.align(2);
  b.commands.align(1);
  session.settle(members);
  a.commands.undo();
  session.settle(members);
  // Nothing has been undone by b himself. His alignment gave way to the other, and redo brings it
  // in now that the other is gone.
  b.commands.redo();
  session.settle(members);
  expect(looks()[0]).toBe(1);
});

test('a look that comes again is not that of words that another undo has joined to its text meanwhile', async () => {
  const members = [await join('a', body), await join('b', body)] as const;
  const [a, b] = members;
  const session = new Session();
  for (const [member, look] of [
    [a, { Bold: true }],
    [b, { FontSize: 20 }],
  ] as const) {
    member.select(0, 0, 3);
    member.commands.look(look);
    session.settle(members);
  }
  // The functions are called without their object, so they cannot depend on this. After both undos
  // 'one' looks like the rest of its line and can be joined to it; the redo by b must not spread
  // his size over that text, and the expected line shows no size at all.
  for (const step of [b.commands.undo, a.commands.undo, b.commands.redo]) {
    step();
    session.settle(members);
  }
  expect([a.text, b.text].map((text) => text.split('/')[0])).toEqual(Array(2).fill('one two three four five'));
});

test('words typed into letters whose new form gives way stay in sight', async () => {
  const members = [await join('a', body), await join('b', body)] as const;
  const [a, b] = members;
  const session = new Session();
  a.select(1, 0, 20);
  a.commands.look({ FontSize: 8 });
  session.take(a);
  b.select(1, 0, 3);
  b.commands.look({ FontSize: 20 });
  b.select(1, 2, 0);
  // The letters go into 'six', whose size 20 loses to the 8 that a gives to the whole paragraph.
  // They have to take the size that holds around them, which makes 'simorex' part of one run of
  // size 8.
  b.commands.type('more');
  session.settle(members);
  expect(a.text.split('/')[1]).toBe('8:simorex seven eight nine');
  expect(b.text).toBe(a.text);
});

test.each([true, false])(
  'who accepts what another is just writing accepts the letters that he has seen',
  async (isLate) => {
    const [a, b] = [await join('a', p('one')), await join('b', p('one'))];
    const session = new Session();
    // Puts the review type of a run in front of its text: plain 'one' gives 0one, and text typed
    // while tracking is on has 2 until it is accepted. Runs without text are left out.
    const runs = (): string[] =>
      [a, b].map(({ document }) =>
        (document.Content[0] as Paragraph).Content.flatMap((run) =>
          run.IsRun() && run.GetText() ? `${run.GetReviewType()}${run.GetText()}` : [],
        ).join(),
      );
    b.document.SetLocalTrackRevisions(true);
    b.select(0, 3, 0);
    b.commands.type('X');
    session.settle([a, b]);
    a.document.AcceptAllRevisionChanges();
    b.commands.type('Y');
    // When a accepted, he had not seen the Y. Whether the Y or the acceptance goes in first, the Y
    // has to stay a suggestion.
    session.take(isLate ? b : a);
    session.settle([a, b]);
    expect(runs()).toEqual(Array(2).fill('0one,0X,2Y'));
    b.commands.undo();
    session.settle([a, b]);
    expect(runs()).not.toContain('0one,0X,2Y');
    expect(a.binary).toBe(b.binary);
  },
);

// The number is the offset where b types Q: behind the 'x' of 'onexyz', or behind the 'o' of the
// struck 'one'. That cuts the run that a has worked on, so his undo has to reach both pieces, 'x'
// and 'yz' or 'o' and 'ne', and the Q stays a suggestion.
test.each<[what: string, change: (member: Member) => void, at: number, text: string]>([
  ['accepts', ({ document }) => document.AcceptAllRevisionChanges(), 4, 'one|+x|+Q|+yz'],
  [
    'strikes out',
    ({ commands, document, select }) => {
      document.SetLocalTrackRevisions(true);
      select(0, 0, 3);
      commands.remove(1);
    },
    1,
    'o|+Q|ne|+xyz',
  ],
])(
  'who %s a word takes that back for all of it, though another has written in its midst',
  async (_what, change, at, text) => {
    const members = [await join('a', p('one')), await join('b', p('one'))] as const;
    const [a, b] = members;
    const session = new Session();
    b.document.SetLocalTrackRevisions(true);
    b.select(0, 3, 0);
    b.commands.type('xyz');
    session.settle(members);
    change(a);
    session.settle(members);
    b.select(0, at, 0);
    b.commands.type('Q');
    session.settle(members);
    a.commands.undo();
    session.settle(members);
    expect(members.map((member) => member.text)).toEqual([text, text]);
  },
);

test('a line that is given another look while it is joined to the one before leaves that as it was', async () => {
  const [a, b] = [await join('a', body), await join('b', body)];
  const session = new Session();
  a.select(1, 0, 0);
  a.commands.align(0);
  session.settle([a, b]);
  const before = a.binary;
  // Three characters of the first line, the break and all 20 of the second go, so the paragraph
  // that b works on at this moment is gone for a.
  a.select(0, 20, 24);
  a.commands.remove(1);
  b.select(1, 4, 0);
  b.commands.look({ FontSize: 20 });
  b.commands.type('X');
  b.commands.align(2);
  session.take(a);
  // One undo is for the deletion by a, three are for the size, the letter and the alignment by b,
  // with a settle before each.
  for (const { commands } of [a, b, b, b]) {
    session.settle([a, b]);
    commands.undo();
  }
  session.settle([a, b]);
  expect([a.binary === before, b.binary === before]).toEqual([true, true]);
});

test('a move to or from the end of a text goes to others while changes are tracked', async () => {
  const [a, b] = [await join('a', body), await join('b', body)];
  a.select(0, 0, 0);
  a.commands.type('X');
  a.document.SetLocalTrackRevisions(true);
  // Offset 6 is behind the last letter of 'twelve', so the selection starts at the very end of the
  // text. It is dropped two places into 'ten eleven'.
  a.select(3, 6, 5);
  const Paragraph = a.document.Content[2] as Paragraph;
  a.document.dropSelectedText({ Paragraph, ContentPos: Paragraph.placeAtDistance(2) }, false);
  const { text } = a;
  new Session().settle([a, b]);
  expect([a.text, b.text]).toEqual([text, text]);
});

test('what an undo makes whole among others is no suggestion of who tracks changes', async () => {
  const { document } = await join('a', body);
  document.SetLocalTrackRevisions(true);
  const line = document.Content[0] as Paragraph;
  // Taking the last item out of the paragraph leaves something for mendStructure to make whole.
  // The result must not count as an insertion by the member, although tracking is on before and
  // still on afterwards.
  document.changeBack(() => {
    line.RemoveFromContent(line.Content.length - 1, 1);
    document.mendStructure([], new Set([line]));
    return null;
  });
  expect(line.GetReviewType()).toBe(reviewtype_Common);
  expect(document.GetLocalTrackRevisions()).toBe(true);
});

test('what somebody replaces with a suggestion stays struck out when another parts it and takes the first part away', async () => {
  const [a, b] = [await join('a', body), await join('b', body)];
  a.document.SetLocalTrackRevisions(true);
  a.select(1, 0, 20);
  a.commands.type('X');
  b.select(1, 0, 3);
  bold(b);
  b.commands.remove(1);
  // As b goes first, the suggestion by a meets a word that was parted off by bold and then
  // deleted. The rest of the struck text keeps its mark, and the X stands behind it.
  new Session().settle([b, a]);
  expect([a.text, b.text]).toEqual([a.text, a.text]);
  expect(a.text.split('/')[1]).toBe('- seven eight nine|+X');
});

const italic = ({ commands }: Member): void => void commands.look({ Italic: true });
/** The first line, however it is parted into runs that look the same. */
function looksOf({ text }: Member): string {
  // Each run is split into its marks and its own text, and neighbours with the same marks are
  // joined: 'i:one |i:two| three' becomes 'i:one two| three'. A first word with a colon behind it
  // would be read as a mark, so this suits only lines that have none.
  const parts: [look: string, text: string][] = [];
  for (const run of text.split('/')[0]!.split('|')) {
    const [, look, own] = /^([-+]?(?:\w+:)?)(.*)$/.exec(run)!;
    if (parts.at(-1)?.[0] === look) parts.at(-1)![1] += own;
    else parts.push([look!, own!]);
  }
  return parts.map((part) => part.join('')).join('|');
}
const strike = ({ document, commands }: Member): void => {
  // Tracking is on for the deletion alone, so that the X typed afterwards is plain text.
  document.SetLocalTrackRevisions(true);
  commands.remove(1);
  document.SetLocalTrackRevisions(false);
};
// The flag says whether the bold by a is being undone or redone while b works. When it is undone,
// no bold may be left; when it is redone, it joins the change by b, as in 'bi:two'.
test.each<[what: string, isBack: boolean, Place, change: (member: Member) => void, text: string]>([
  ['those words themselves', true, [0, 4, 3], italic, 'one |i:two| three four five'],
  ['the word before them', true, [0, 0, 4], italic, 'i:one |two three four five'],
  ['a part of them, and the next ones', true, [0, 6, 4], italic, 'one tw|i:o th|ree four five'],
  ['all of the line, which they part again', false, [0, 0, 23], italic, 'i:one |bi:two|i: three four five'],
  ['a suggested deletion of them', true, [0, 4, 3], strike, 'one |-two| three four five'],
  ['a suggested deletion of the whole line', false, [0, 0, 23], strike, '-one |-b:two|- three four five'],
])(
  'words keep what somebody makes of their look while another takes back how some of them look: %s',
  async (_what, isBack, place, change, text) => {
    for (const isFirst of [true, false]) {
      const members = [await join('a', body), await join('b', body)] as const;
      const [a, b] = members;
      const { binary } = a;
      const session = new Session();
      a.select(0, 4, 3);
      a.commands.bold(true);
      session.settle(members);
      a.commands.undo();
      // An undo needs the bold to stand, a redo needs it to have been taken back. Both members
      // settle on that state before they work apart.
      if (isBack) a.commands.redo();
      session.settle(members);
      a.commands[isBack ? 'undo' : 'redo']();
      b.select(...place);
      change(b);
      b.select(3, 0, 0);
      b.commands.type('X');
      session.settle(isFirst ? [a, b] : [b, a]);
      expect(looksOf(a)).toBe(text);
      // What he takes back of other steps leaves it alone.
      b.commands.undo();
      session.settle(members);
      expect(looksOf(a)).toBe(text);
      // Three rounds are more than a needs for his one bold, so an undo with nothing left to take
      // back must change nothing.
      for (let step = 0; step < 3; step++) for (const { commands } of members) commands.undo();
      session.settle(members);
      expect(members.map((member) => member.binary === binary)).toEqual([true, true]);
    }
  },
);

test('a look comes again to the words that had it, though another has given just these one meanwhile', async () => {
  const members = [await join('a', body), await join('b', body)] as const;
  const [a, b] = members;
  const { binary } = a;
  const session = new Session();
  a.select(0, 4, 3);
  a.commands.bold(true);
  a.commands.undo();
  session.settle(members);
  b.select(0, 4, 3);
  italic(b);
  session.settle(members);
  // The redo has to find 'two' though its look is no longer the one that the undo left. Bold is
  // added to the italic, and the undo that follows takes only the bold away.
  a.commands.redo();
  session.settle(members);
  expect(members.map(looksOf)).toEqual(Array(2).fill('one |bi:two| three four five'));
  a.commands.undo();
  session.settle(members);
  expect(looksOf(b)).toBe('one |i:two| three four five');
  b.commands.undo();
  session.settle(members);
  expect(b.binary === binary).toBe(true);
});

test('of two who choose different looks for the same letters at the same moment, the first has his, and the other hears of it', async () => {
  // All three end with b choosing no bold, once directly and twice with steps undone in between.
  // Only the last choice counts, and it counts even though 'two' was not bold for him before.
  const choices: readonly ((member: Member) => unknown)[] = [
    ({ commands }) => commands.bold(false),
    ({ commands }) => [commands.bold(false), commands.undo(), commands.redo()],
    ({ commands }) => [commands.bold(true), commands.undo(), commands.bold(false)],
  ];
  for (const choose of choices) {
    const members = [await join('a', body), await join('b', body)] as const;
    const [a, b] = members;
    const session = new Session();
    a.select(0, 4, 3);
    a.commands.bold(true);
    b.select(0, 4, 9);
    choose(b);
    b.commands.look({ Italic: true });
    session.take(a);
    session.settle(members);
    expect(members.map(looksOf)).toEqual(Array(2).fill('one |bi:two|i: three| four five'));
    expect(members.map(({ told }) => told.includes('kwe_onOverruled'))).toEqual([false, true]);
    // Taking the offer puts the choice of b through after all: 'two' loses its bold for both.
    b.offer!();
    session.settle(members);
    expect(members.map(looksOf)).toEqual(Array(2).fill('one |i:two three| four five'));
  }
});

test('a text that comes with its look keeps that though another parts a line at the same moment', async () => {
  const members = [await join('a', body), await join('b', body)] as const;
  const [a, b] = members;
  const session = new Session();
  a.select(0, 3, 0);
  a.commands.enter();
  // The words without the link stay as removed ones.
  b.document.SetLocalTrackRevisions(true);
  b.select(1, 4, 5);
  b.commands.link();
  session.take(a);
  session.settle(members);
  const text = 'one/ two three four five/six |-seven|+seven| eight nine/ten eleven/twelve';
  expect(members.map((one) => one.text)).toEqual([text, text]);
});

test('a link that follows the correction of its text leads there for everybody, there and back', async () => {
  const [a, b] = [await join('a', p('https://a.org')), await join('b', p('https://a.org'))];
  const session = new Session();
  a.select(0, 0, 13);
  a.commands.link();
  session.settle([a, b]);
  const targets = (): (string | undefined)[] =>
    [a, b].map(({ document }) => {
      const { Content } = document.Content[0] as Paragraph;
      return Content.find((item): item is ParaHyperlink => item.Type === para_Hyperlink)?.Value;
    });
  // One typed letter changes both text and target, and a single undo takes both back.
  b.select(0, 8, 1);
  b.commands.type('b');
  session.settle([a, b]);
  expect([a.text, ...targets()]).toEqual(['https://b.org', 'https://b.org', 'https://b.org']);
  b.commands.undo();
  session.settle([a, b]);
  expect([a.text, ...targets()]).toEqual(['https://a.org', 'https://a.org', 'https://a.org']);
});

test('styles that two bring along at once under one name both stay, with names of their own in the file', async () => {
  const members = [await join('a', body), await join('b', body)];
  for (const [at, { document, select }] of members.entries()) {
    select(at, 0, 0);
    document.edit(0, () => {
      const sheet = document.Styles!;
      const style = sheet.Get(sheet.GetDefaultParagraph())!.Copy();
      // Both copies get the same name and id on purpose; the sizes 20 and 21 tell them apart
      // afterwards.
      Object.assign(style, { Name: 'Own', StyleId: 'Own' });
      style.TextPr.FontSize = 20 + at;
      document.GetAllParagraphs({ All: true })[at]!.Style_Add(sheet.Add(style));
      document.onTarget('EnterText', 'new');
    });
  }
  new Session().settle(members);
  const [ofFirst, ofSecond] = members.map((member) => member.binary);
  // Goes from the paragraph through PStyle to its style, so a paragraph that pointed to the style
  // of the other member would show the wrong size.
  const styles = members.map(({ document }) =>
    document
      .GetAllParagraphs({ All: true })
      .slice(0, 2)
      .map(({ Pr }) => document.Styles!.Get(Pr.PStyle)!)
      .map(({ Name, StyleId, TextPr }) => [Name, StyleId, TextPr.FontSize]),
  );
  const both = [
    ['Own', 'Own', 20],
    ['Own (2)', 'Own(2)', 21],
  ];
  expect([...styles, ofFirst === ofSecond]).toEqual([both, both, true]);
});
