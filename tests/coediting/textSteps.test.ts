/*
 * Members edit their own copies of one short text and pass changes through a Session, and the
 * tests check what undo and redo leave when others have worked in the same place. A member acts
 * through select and commands, session.take enters what it has to send, session.tell hands it what
 * has been entered, and settle stands where the copies should agree. A change that is not yet
 * taken is unknown to the others, so the order of these calls decides who was first. Places are
 * paragraph, offset and count, with a paragraph's end counting as one position. In the compared
 * strings a slash parts paragraphs, bars enclose formatted stretches, and plus and minus mark
 * tracked insertions and removals.
 */
import { describe, expect, test, vi } from 'vitest';
import * as items from '#pravik/common/base/codes/historyItems.ts';
import { c_oKweDisplayModeInReview as modes } from '#pravik/common/base/codes/textFormatting.ts';
import { CMemory } from '#pravik/common/base/memory/CMemory.ts';
import type { CSearchSettings } from '#pravik/common/search/CSearchSettings.ts';
import type { Paragraph } from '#pravik/word/paragraph/Paragraph.ts';
import type { Member } from './coEditingMember.ts';
import { Session } from './coEditingSession.ts';
import { body, bold, join, p, wrap } from './sharedTexts.ts';

test('an undo takes back the own step and nothing of what others made of its place', async () => {
  const [a, b] = [await join('a', body), await join('b', body)];
  const session = new Session();
  // Two rounds are needed: in the first one a is told before b's changes are taken, so a hears of
  // them only in the second.
  const exchange = (): void => {
    for (const member of [a, b, a, b]) {
      session.tell(member);
      session.take(member);
    }
  };
  a.select(0, 5, 2);
  a.commands.bold(true);
  a.select(1, 3, 0);
  a.commands.enter();
  exchange();
  // The bold letters are "wo" at 5 and 6, so offset 6 puts X between them. The split after "six"
  // makes paragraph 2 begin with a space, and offset 1 puts Y right before "seven".
  b.select(0, 6, 0);
  b.commands.type('X');
  b.select(2, 1, 0);
  b.commands.type('Y');
  exchange();
  expect(a.text).toMatch(/^one t\|b:wXo\| three four five\/six\/ Yseven/);
  // Steps go back in reverse: first the split, then the bold. The redo therefore brings back the
  // bold alone, and it has to cover the X that b wrote between the two letters.
  a.commands.undo();
  a.commands.undo();
  exchange();
  expect(b.text).toMatch(/^one twXo three four five\/six Yseven eight nine\/ten/);
  a.commands.redo();
  exchange();
  expect(b.text).toMatch(/^one t\|b:wXo\| three/);
  // A table in which somebody else writes stays.
  a.select(2, 2, 0);
  a.commands.table();
  exchange();
  // The index in the list that includes table paragraphs is the paragraph number that select
  // expects, so it is looked up instead of being counted by hand.
  const cell = b.document.GetAllParagraphs({ All: true }).findIndex((paragraph) => paragraph.IsTableCellContent());
  b.select(cell, 0, 0);
  b.commands.type('in a cell');
  exchange();
  a.commands.undo();
  exchange();
  expect(a.text).toContain('in a cell');
  expect(b.text).toBe(a.text);
});

// In each row one member takes a step, the other edits the settled result, and the first then
// undoes. The offsets of the second edit thus refer to the changed text, while the last string is
// what both must read afterwards.
test.each<[what: string, change: (one: Member) => void, edit: (other: Member) => void, back: string]>([
  [
    'two lines that were joined',
    (one) => {
      // "one two three four five" has 23 characters, so removing one position forward from 23
      // takes the paragraph's end and joins the lines.
      one.select(0, 23, 0);
      one.commands.remove(1);
    },
    (other) => {
      // In the joined line "six " fills 23 to 26, so "seven" starts at 27.
      other.select(0, 27, 5);
      other.commands.bold(true);
    },
    'one two three four five/six |b:seven| eight nine/ten eleven/twelve',
  ],
  [
    'a line that was parted',
    (one) => {
      one.select(1, 3, 0);
      one.commands.enter();
    },
    (other) => {
      other.select(2, 1, 5);
      other.commands.bold(true);
    },
    'one two three four five/six |b:seven| eight nine/ten eleven/twelve',
  ],
  [
    'a line that was parted, and has another end since',
    (one) => {
      one.select(1, 3, 0);
      one.commands.enter();
    },
    (other) => {
      // The new line is " seven eight nine" with its last e at 16. Four positions are that e, the
      // paragraph's end and "te" of "ten", so the line that a's split produced now ends with text
      // from the next paragraph. The undo must still find the right end to join.
      other.select(2, 16, 4);
      other.commands.type('X');
    },
    'one two three four five/six seven eight ninX|n eleven/twelve',
  ],
  [
    'words that were put into a field',
    (one) => {
      one.select(1, 0, 9);
      one.document.addControl('richText');
    },
    (other) => {
      // This removes "sev" inside the field. Undoing the field must unwrap what is left in it,
      // "en" included, and not restore the words as they were when it was made.
      other.select(1, 4, 3);
      other.commands.remove(1);
    },
    'one two three four five/six en eight nine/ten eleven/twelve',
  ],
])(
  'what one step has joined, parted or wrapped is as before, with what somebody has made of a word there: %s',
  async (_what, change, edit, back) => {
    const [a, b] = [await join('a', body), await join('b', body)];
    const session = new Session();
    change(a);
    session.settle([a, b]);
    edit(b);
    session.settle([a, b]);
    a.commands.undo();
    session.settle([a, b]);
    expect([a.text, b.text]).toEqual([back, back]);
  },
);

/**
 * The second paragraph holds "two" as a suggested insertion and a plain full stop. With the
 * insertion hidden only the full stop shows, which is why the row without suggestions can share
 * the same pattern.
 */
const suggested =
  p('one') +
  '<w:p><w:ins w:id="9" w:author="A" w:date="2024-05-01T10:00:00Z"><w:r><w:t>two</w:t></w:r></w:ins><w:r><w:t>.</w:t></w:r></w:p>';

test.each<[text: string, rights: 'edit' | 'comment', body: string]>([
  ['with suggestions', 'edit', suggested],
  ['without any', 'edit', p('one') + p('.')],
  ['in which one may only comment', 'comment', suggested],
])('who looks at a text %s as it was before these changes nothing by that, for nobody', async (_text, rights, body) => {
  const [a, b] = [await join('a', body), await join('b', body)];
  const session = new Session();
  // The right is set at the member and, for commenting, in the session as well, so that both sides
  // agree on what this member may send.
  a.learnRights(rights);
  if (rights === 'comment') session.commenting.add('a');
  a.select(0, 0, 3);
  if (rights === 'comment') a.commands.comment();
  else a.commands.bold(true);
  session.settle([a, b]);
  const before = a.fingerprint;
  a.document.SetDisplayModeInReview(modes.Original);
  expect(a.text).toMatch(/one[^/]*\/\.$/);
  session.settle([a, b]);
  a.document.SetDisplayModeInReview(modes.Edit);
  // Had the change of view left an undone step behind, this redo would replay it. The single entry
  // expected below is the bold or the comment, so looking must not have sent anything either.
  a.commands.redo();
  session.settle([a, b]);
  expect([a.fingerprint, b.fingerprint, session.entries.length]).toEqual([before, before, 1]);
});

test('who looks at a letter as its recipient gets it leaves it a template for all', async () => {
  const [a, b] = [await join('a', p('Dear ')), await join('b', p('Dear '))];
  const session = new Session();
  a.document.MoveCursorToEndPos();
  a.document.SetMailMergeData(['Name'], [{ Name: 'Ann' }, { Name: 'Ben' }]);
  a.document.Add_MailMergeField('Name');
  session.settle([a, b]);
  const before = a.fingerprint;
  // The records are shown one after the other, so the second, Ben, is what the text holds when the
  // preview ends. None of this may reach the other member or stay in the template.
  for (const index of [0, 1]) a.document.Preview_MailMergeResult(index);
  expect(a.text).toContain('Ben');
  a.document.EndPreview_MailMergeResult();
  a.commands.redo();
  session.settle([a, b]);
  expect([a.fingerprint, b.fingerprint, session.entries.length]).toEqual([before, before, 1]);
});

test('text that was removed in two steps comes back as it was, with what somebody wrote in it meanwhile', async () => {
  const [a, b] = [await join('a', body), await join('b', body)];
  const session = new Session();
  // The 31 positions are "seven eight nine" (16), a paragraph's end, "ten eleven" (10), another
  // end and "twe", which leaves "six lve" as one paragraph.
  a.select(1, 4, 31);
  a.commands.remove(1);
  session.take(a);
  // Only 27 positions are left from here, so a count of 40 runs to the end of the text. This
  // second removal takes "lve", the rest of the word behind which b writes, while the first took
  // its beginning.
  a.select(0, 4, 40);
  a.commands.remove(1);
  expect(a.text).toBe('one ');
  b.select(3, 6, 0);
  b.commands.type('X');
  session.settle([a, b]);
  a.commands.undo();
  a.commands.undo();
  session.settle([a, b]);
  expect(b.text).toBe('one two three four five/six seven eight nine/ten eleven/twelveX');
  expect(a.text).toBe(b.text);
});

test('once all have taken back what they did, the file is the one that they began with', async () => {
  const cell = `<w:tc>${p('x')}</w:tc>`;
  const table = `<w:tbl><w:tblGrid><w:gridCol/><w:gridCol/></w:tblGrid>${`<w:tr>${cell}${cell}</w:tr>`.repeat(2)}</w:tbl>`;
  const members = [await join('a', body + table + p('')), await join('b', body + table + p(''))] as const;
  // Taken once for all cases: the same two members go through every one, so anything a case leaves
  // behind also fails those after it.
  const before = members[0].binary;
  const session = new Session();
  type Step = readonly [place: readonly [number, number, number], change: (member: Member) => void];
  const enter = ({ commands }: Member): void => void commands.enter();
  const remove = ({ commands }: Member): void => void commands.remove(1);
  const parts = ({ commands }: Member): void => void commands.section();
  const column = ({ document }: Member): void => void document.EditTable('AddTableColumn', false);
  // The first step of a case belongs to the first member, the second to the other. The body has
  // four paragraphs, so 4 and 5 are the first two cells of the table.
  const cases: Record<string, readonly [Step, Step]> = {
    'two new lines in place of words': [
      [[0, 4, 3], enter],
      [[0, 4, 3], enter],
    ],
    'a bold word, and one before it that comes back': [
      [[1, 0, 4], remove],
      [[1, 0, 5], bold],
    ],
    'columns of one table': [
      [[4, 0, 0], column],
      [[5, 0, 0], column],
    ],
    'two sections': [
      [[0, 4, 0], parts],
      [[0, 8, 0], parts],
    ],
    'a field and a line': [
      [[0, 4, 9], wrap],
      [[0, 8, 0], enter],
    ],
    'a field and a section': [
      [[0, 4, 9], wrap],
      [[0, 8, 0], parts],
    ],
  };
  // Each case runs with both steps made in ignorance of each other, and with the second made after
  // hearing of the first. The same offsets can then mean other words: once "six " is gone, the
  // first five letters of paragraph 1 are "seven", before that "six s".
  for (const [what, steps] of Object.entries(cases))
    for (const isAtOnce of [true, false]) {
      for (const [who, [place, change]] of steps.entries()) {
        members[who]!.select(...place);
        change(members[who]!);
        if (!isAtOnce) session.settle(members);
      }
      session.settle(members);
      for (const { commands } of members) {
        commands.undo();
        session.settle(members);
      }
      // Comparing to a boolean keeps the whole file out of a failure message, and the label names
      // the case and its timing.
      for (const { binary } of members) expect(binary === before, `${what}, ${isAtOnce}`).toBe(true);
    }
});

test('what somebody has removed stays away, though another had removed more and brought it back', async () => {
  const [a, b] = [await join('a', body), await join('b', body)];
  const session = new Session();
  a.select(0, 4, 4);
  a.commands.remove(1);
  session.take(a);
  // The 40 positions are the first paragraph (23), its end and "six seven eight " (16). They
  // include the "two " that a has removed without b knowing, so b's undo brings back words that a
  // wants gone.
  b.select(0, 0, 40);
  b.commands.remove(1);
  b.commands.undo();
  session.settle([a, b]);
  expect(a.text).toMatch(/^one three four five\/six seven/);
  expect(b.text).toBe(a.text);
  // Repeating the removal must work on the settled text, where "two " is missing: it ends before
  // "nine" as it did at first, and takes no more in place of the missing word.
  b.commands.redo();
  session.settle([a, b]);
  expect(a.text).toMatch(/^ ?nine\/ten/);
  expect(b.text).toBe(a.text);
});

test('what somebody has removed stays away, though another takes back an earlier step and then the same removal', async () => {
  const [a, b] = [await join('a', body), await join('b', body)];
  const session = new Session();
  a.select(0, 0, 0);
  a.commands.type('X');
  session.take(a);
  a.commands.undo();
  // The space behind "six" is removed and restored by a, and b then deletes "six seven " without
  // having heard of either. The restored space must not outlive b's deletion.
  a.select(1, 4, 0);
  a.commands.remove(-1);
  a.commands.undo();
  session.tell(b);
  b.select(1, 0, 10);
  b.commands.remove(1);
  session.settle([a, b]);
  const text = 'one two three four five/eight nine/ten eleven/twelve';
  expect([a.text, b.text].map((one) => one.replaceAll('|', ''))).toEqual([text, text]);
});

test('of a comment and a new paragraph in the same words nothing stays once both are taken back', async () => {
  const [a, b] = [await join('a', body), await join('b', body)];
  const session = new Session();
  const before = a.text;
  a.select(1, 0, 2);
  a.document.edit(0, () => void a.commands.comment());
  b.select(1, 0, 5);
  b.commands.enter();
  // Entering b's change first puts the new paragraph, which replaces "six s", ahead of the comment
  // on "si" from the same word.
  session.take(b);
  session.settle([a, b]);
  for (const { commands } of [a, b]) {
    commands.undo();
    session.settle([a, b]);
  }
  expect([a.text, b.text]).toEqual([before, before]);
});

test('who had to give way with one step takes back those around it', async () => {
  const [a, b] = [await join('a', body), await join('b', body)];
  const session = new Session();
  const before = b.text;
  b.select(3, 0, 0);
  b.commands.table();
  const filled = b.text;
  // Both align the first paragraph, each differently and unknown to the other.
  for (const [index, { select, commands }] of [a, b].entries()) {
    select(0, 0, 0);
    commands.align(index);
  }
  b.select(4, 0, 0);
  b.document.EditTable('RemoveTable');
  // With a entered first, it is b's alignment that gives way.
  session.take(a);
  session.settle([a, b]);
  // Three steps of b, but two undos: the first brings the table back, the second skips the
  // alignment that did not hold and removes the inserted table.
  const texts = [0, 1].map(() => {
    b.commands.undo();
    session.settle([a, b]);
    return a.text;
  });
  expect(texts).toEqual([filled, before]);
});

test('who has nothing left to take back of a step, for others have deleted it, goes on to the one before', async () => {
  const [a, b] = [await join('a', body), await join('b', body)];
  const session = new Session();
  for (const [paragraph, text] of ['first', 'second'].entries()) {
    a.select(paragraph, 0, 0);
    a.commands.type(text);
    session.settle([a, b]);
  }
  // This deletes "second" entirely, so a's latest step has nothing left to undo, and a single undo
  // has to reach "first".
  b.select(1, 0, 6);
  b.commands.remove(1);
  session.settle([a, b]);
  a.commands.undo();
  expect(a.text).toBe('one two three four five/six seven eight nine/ten eleven/twelve');
});

test('a word that was sent letter by letter is taken back and brought back as one', async () => {
  const a = await join('a', body);
  const session = new Session();
  a.select(0, 3, 0);
  // Each letter is sent and confirmed on its own, which must not cut the typing into four undo
  // steps.
  for (const letter of 'more') {
    a.commands.type(letter);
    session.take(a);
    session.tell(a);
  }
  a.commands.undo();
  expect(a.text).toMatch(/^one two/);
  a.commands.redo();
  expect(a.text).toMatch(/^onemore two/);
  a.commands.undo();
  expect(a.text).toMatch(/^one two/);
  // Its letters keep their order, though what stood around them is gone by now.
  session.take(a);
  const b = await join('b', body);
  session.tell(b);
  // Removes "ne t", the letters on both sides of the place where "more" stood. The redo must still
  // put it between "o" and "wo", in its own order.
  b.select(0, 1, 4);
  b.commands.remove(1);
  session.take(b);
  session.tell(a);
  a.commands.redo();
  expect(a.text).toMatch(/^omorewo/);
});

test('what somebody had done when his page went is made again where it belongs, as his own', async () => {
  const [a, b] = [await join('a', body), await join('b', body)];
  const session = new Session();
  a.select(0, 8, 0);
  a.commands.type('LAST');
  a.select(1, 3, 0);
  a.commands.enter();
  a.commands.list('bullet');
  // From here on a is not handed to the session, so what it did exists only in the message in
  // a.sent, as when a page is gone.
  a.shared.Send_Changes(true);
  const [left] = a.sent;
  if (left?.type !== 'saveChanges') throw new Error('nothing was sent');
  b.select(0, 3, 0);
  b.commands.type('BEFORE');
  session.take(b);
  const again = await join('c', body);
  // He has begun to write before the list was there.
  again.select(0, 8, 0);
  again.commands.type('new');
  // The saved changes come back under the new member, marked as formerly a's, after b's word has
  // been entered and after "new" was typed.
  again.shared.receive({ type: 'ownChanges', member: 'a', changes: left.changes });
  session.settle([again, b]);
  expect(b.text).toMatch(/^oneBEFORE two (newLAST|LASTnew)three four five\/six\/ seven/);
  expect(again.binary === b.binary).toBe(true);
  // Four steps are there to undo: "new", the list, the split and "LAST". After three undos "LAST"
  // remains, so the restored steps must lie below the newer typing in the history.
  again.commands.undo();
  again.commands.undo();
  again.commands.undo();
  session.settle([again, b]);
  expect(b.text).toMatch(/^oneBEFORE two LASTthree four five\/six seven/);
});

test('who keeps his changes back holds what they concern until he saves, and who was later takes his step back', async () => {
  const members = [await join('a', body), await join('b', body)] as const;
  const [a, b] = members;
  const session = new Session();
  for (const { shared } of members) shared.isFast = false;
  a.select(0, 3, 0);
  a.commands.type('A');
  b.select(0, 7, 0);
  b.commands.type('B');
  b.select(1, 3, 0);
  b.commands.type('C');
  // Both wrote in paragraph 0, at different offsets, and only a may keep it. Paragraph 1 is
  // contested by nobody, so C survives while B is taken back.
  session.answer(members);
  b.shared.settleLocks();
  expect(b.text).toBe(b.text.replace('B', ''));
  expect(b.text).toContain('sixC');
  b.select(0, 7, 0);
  const alignment = (): unknown => (b.document.Content[0] as Paragraph).Pr.Jc;
  // Paragraph 0 is still held by a, so formatting it has no effect until a has sent its changes
  // further down.
  b.commands.align(2);
  expect(alignment()).toBe(undefined);
  // What is replaced in all of the text leaves out what others hold.
  b.document.Search({ Text: 've', MatchCase: true, WholeWords: false } as CSearchSettings);
  // "five" is in the held paragraph and keeps its letters, while "seven" in paragraph 1 is
  // replaced.
  b.document.ReplaceSearchElement('VE', true);
  expect(b.text).toContain('five');
  expect(b.text).toContain('seVEn');
  // Letters of who shares at once are in nobody's way.
  b.shared.isFast = true;
  b.commands.type('D');
  expect(b.text).toContain('D');
  a.shared.Send_Changes();
  session.answer(members);
  b.commands.align(2);
  expect(alignment()).toBe(2);
});

test('what no editor sends changes nothing for others, who go on', async () => {
  const a = await join('a', body);
  const session = new Session();
  const [first, second] = a.document.Content as [Paragraph, Paragraph];
  const run = first.Content[0]!.Get_Id();
  const text = a.document.Get_Id();
  const all = a.document.Content.map((paragraph) => paragraph.Get_Id());
  const { text: before, binary } = a;
  type Item = readonly [position: number, id: string];
  // Each row is a change that would leave the document in an impossible state. The first one
  // removes at position 0 throughout, since the next paragraph moves up after each removal.
  const broken: [what: string, owner: string, type: number, items: readonly Item[]][] = [
    ['no text is left', text, items.historyitem_Document_RemoveItem, all.map((id) => [0, id])],
    [
      'a paragraph without its mark',
      first.Get_Id(),
      items.historyitem_Paragraph_RemoveItem,
      [
        [1, first.Content[1]!.Get_Id()],
        [0, run],
      ],
    ],
    ['a run among paragraphs', text, items.historyitem_Document_AddItem, [[0, run]]],
    ['a paragraph twice', text, items.historyitem_Document_AddItem, [[2, all[0]!]]],
    ['a run within itself', run, items.historyitem_Paragraph_AddItem, [[0, run]]],
    ['a place before the first', text, items.historyitem_Document_AddItem, [[-1, second.Get_Id()]]],
    ['a place far behind the last', text, items.historyitem_Document_RemoveItem, [[2 ** 31 - 1, run]]],
    ['an unknown object', 'nobody', items.historyitem_Document_RemoveItem, [[0, all[0]!]]],
  ];
  const errors = vi.spyOn(console, 'error').mockReturnValue();
  for (const [what, owner, type, list] of broken) {
    // The bytes are put together by hand, because no command would produce such changes. The first
    // flag follows from the type, so the damage lies in the owner, position or id and not in a
    // contradiction between the two.
    const writer = new CMemory();
    writer.WriteWithLen(null, () => {
      writer.WriteString2(owner);
      writer.WriteLong(type);
      writer.WriteBool([items.historyitem_Document_AddItem, items.historyitem_Paragraph_AddItem].includes(type));
      writer.WriteBool(false);
      writer.WriteLong(list.length);
      for (const [position, id] of list) {
        writer.WriteLong(position);
        writer.WriteString2(id);
      }
    });
    // The entry goes straight into the session under a member that never joined, and telling a
    // must leave its text as it was each time.
    session.entries.push({ member: 'eve', changes: [writer.GetDataUint8()] });
    session.tell(a);
    expect(a.text, what).toBe(before);
  }
  errors.mockRestore();
  expect(a.binary === binary).toBe(true);
  // Typing afterwards shows that a refused change does not block the member's own work.
  a.select(0, 3, 0);
  a.commands.type('more');
  expect(a.text).toMatch(/^onemore two/);
});

test('who sends once more what another has made takes nothing from him', async () => {
  const [a, b] = [await join('a', body), await join('b', body)];
  const session = new Session();
  a.select(0, 5, 0);
  a.commands.enter();
  session.settle([a, b]);
  const errors = vi.spyOn(console, 'error').mockReturnValue();
  // The first entry is a's split of paragraph 0. Applied twice it must neither split again nor
  // take the moved words out of the new paragraph, where b writes next.
  session.entries.push({ member: 'eve', changes: session.entries[0]!.changes });
  session.settle([a, b]);
  errors.mockRestore();
  b.select(1, 3, 0);
  b.commands.type('more');
  session.settle([a, b]);
  expect(a.text).toMatch(/^one t\/wo morethree four five\//);
  expect(b.text).toBe(a.text);
});

test('nothing waits for the document where others only look around and write messages', async () => {
  const { shared } = await join('a', body);
  shared.receive({ type: 'cursor', member: 'b', cursor: '' });
  shared.receive({ type: 'message', member: 'b', time: 0, message: 'Hello' });
  expect(shared.Have_OtherChanges()).toBe(false);
});

test('a text in which another has written comes back whole to who takes back its removal, though he has undone something since', async () => {
  const row = `<w:tr>${['jk', 'lm', 'no'].map((text) => `<w:tc>${p(text)}</w:tc>`).join('')}</w:tr>`;
  const text = `${p('one two three')}<w:tbl><w:tblGrid>${'<w:gridCol w:w="900"/>'.repeat(3)}</w:tblGrid>${row}</w:tbl>${p('four')}`;
  const members = [await join('a', text), await join('b', text)] as const;
  const [a, b] = members;
  const session = new Session();
  b.select(0, 4, 3);
  b.commands.type('X');
  b.select(2, 2, 0);
  b.commands.type('Y');
  a.select(1, 0, 9);
  a.commands.type('Z');
  // A removal that is undone at once lies between a's large replacement and its undo. It touches
  // the "o" of "two", which b has replaced with X, so that letter must stay away too.
  a.select(0, 7, 0);
  a.commands.remove(-1);
  a.commands.undo();
  session.take(b);
  session.settle(members);
  // The row survives for the sake of b's Y, with the cells around it emptied. The undo has to
  // refill these cells and put "four" back in place of Z.
  expect(a.text).toBe('one X three//Y//Z');
  a.commands.undo();
  session.settle(members);
  expect(members.map((one) => one.text)).toEqual(Array(2).fill('one X three/jk/lmY/no/four'));
});

type Struck = readonly [offset: number, length: number];
test.each<[what: string, struck: readonly Struck[], isHeard: boolean]>([
  ['at once', [[4, 9]], true],
  ['before he hears of it', [[4, 9]], false],
  [
    'the last one first',
    [
      [8, 5],
      [4, 4],
    ],
    true,
  ],
  [
    'the first one first',
    [
      [4, 4],
      [8, 5],
    ],
    true,
  ],
])(
  'what somebody brings back between words that another has struck out meanwhile stands between them: %s',
  async (_what, struck, isHeard) => {
    const members = [await join('a', body), await join('b', body)] as const;
    const [a, b] = members;
    const session = new Session();
    const textOf = ({ text }: Member): string => text.replaceAll('|', '');
    // With tracking on, removed words stay in place as struck text, so offsets such as 8 and 13
    // remain valid in whichever order the words are struck.
    for (const { document } of members) document.SetLocalTrackRevisions(true);
    b.select(0, 8, 0);
    b.commands.type('old ');
    session.settle(members);
    b.commands.undo();
    session.settle(members);
    for (const place of struck) {
      a.select(0, ...place);
      a.commands.remove(1);
    }
    if (isHeard) session.settle(members);
    a.select(0, 13, 0);
    a.commands.type('!');
    // When a's removals were not settled before, b brings "old " back without knowing that the
    // words on both sides are struck.
    b.commands.redo();
    session.settle(members);
    a.document.AcceptAllRevisionChanges();
    session.settle(members);
    // Accepting drops "two " and "three" but keeps both insertions, and a's undo must then show
    // "old " between the two struck words again.
    expect(textOf(a)).toMatch(/^one old ! four/);
    a.commands.undo();
    session.settle(members);
    for (const member of members) expect(textOf(member)).toMatch(/^one -two \+old -three\+! four/);
  },
);

describe.each([
  ['removed', false],
  ['accepted the removal of', true],
])(
  'what is written between words that another has %s at that moment stands there again once they come back',
  (_what, isAccepted) => {
    test.each([
      [4, 'one old two three four'],
      [8, 'one two old three four'],
      [13, 'one two threeold  four'],
    ])('%i', async (offset, wanted) => {
      const members = [await join('a', body), await join('b', body), await join('c', body)] as const;
      const [a, b] = members;
      const session = new Session();
      // Only the accepted case tracks: there the words are first struck for everyone, and it is
      // the acceptance that b does not yet know of when it writes.
      a.document.SetLocalTrackRevisions(isAccepted);
      a.select(0, 4, 9);
      a.commands.remove(1);
      if (isAccepted) {
        session.settle(members);
        a.document.AcceptAllRevisionChanges();
      }
      b.select(0, offset, 0);
      b.commands.type('old ');
      // Entering a first means that b's words arrive at a place whose surroundings are already
      // gone.
      session.take(a);
      session.settle(members);
      // The second round checks that undo and redo lead to the same two texts again and do not
      // drift.
      for (let round = 0; round < 2; round++) {
        expect(a.text.replaceAll('|', '')).toMatch(/^one old {2}four/);
        a.commands.undo();
        session.settle(members);
        // Undoing the acceptance brings the words back struck, with one mark for each unbroken
        // stretch. "three" gets its own mark only where "old " parts it from "two", as at offset
        // 8.
        const struck = wanted.replace('two', '-two').replace(/(?<=old )three/, '-three');
        for (const { text } of members)
          expect(text.replaceAll('|', '').split('/')[0]).toBe(`${isAccepted ? struck : wanted} five`);
        a.commands.redo();
        session.settle(members);
      }
    });
  },
);

test('what somebody has taken away while another wrote there comes back around the words of that one', async () => {
  const text = p('one.') + p('two');
  const [a, b] = [await join('a', text), await join('b', text)];
  const session = new Session();
  b.select(0, 3, 0);
  b.commands.type(' wo');
  session.settle([a, b]);
  // The seven positions are "one wo.", so b's cursor stands inside what a removes. Its further
  // typing, before and after hearing of this, belongs to the same word.
  a.select(0, 0, 7);
  a.commands.remove(1);
  b.commands.type('rd');
  session.settle([a, b]);
  b.commands.type('s written');
  session.settle([a, b]);
  expect(b.text).toBe('rds written/two');
  a.commands.undo();
  session.settle([a, b]);
  for (const { text: now } of [a, b]) expect(now.replaceAll('|', '')).toBe('one words written./two');
});

test('once all have taken back all, the text is as it was before, though the last two do that at the same moment', async () => {
  const text = p('one two six ten') + p('red') + p('sky') + p('fly far');
  const members = [await join('a', text), await join('b', text), await join('c', text)] as const;
  const [a, b, c] = members;
  const session = new Session();
  b.select(3, 7, 0);
  b.commands.enter();
  session.take(b);
  a.select(3, 4, 3);
  a.commands.cut();
  a.select(0, 11, 2);
  a.commands.enter();
  c.select(2, 1, 1);
  c.commands.type('X');
  a.select(0, 5, 4);
  a.commands.remove(1);
  // Eight positions from 8 are "six ten" and the paragraph's end, so c joins this line with "red",
  // while a splits it at 11 and removes "wo s" across the start of c's range.
  c.select(0, 8, 8);
  c.commands.type('Y');
  session.settle(members);
  // The rounds match the steps made: one by b, three by a, two by c. Members of a round undo
  // before anything is exchanged, so in the last one c and a do not know of each other's undo.
  for (const round of [[b, a, c], [a], [c, a]]) {
    for (const member of round) member.commands.undo();
    session.settle(members);
  }
  for (const { text: now } of members) expect(now).toBe('one two six ten/red/sky/fly far');
});

test('the last step of all that is taken back leads to the text as it was before the first one, with its lines', async () => {
  const text = p('abc def ghi jkl') + p('mno pqr stu') + p('vwx') + p('yzA BCD');
  const members = [await join('a', text), await join('b', text), await join('c', text)] as const;
  const [a, b, c] = members;
  const session = new Session();
  c.select(3, 6, 8);
  c.commands.type('1');
  c.select(2, 9, 0);
  c.commands.remove(1);
  c.commands.enter();
  b.select(1, 12, 0);
  b.commands.type('23');
  a.select(1, 7, 6);
  a.commands.type('4567');
  // Offset 9 lies in the middle of "4567", which a has just typed from 7, so one of a's steps
  // stands inside another.
  a.select(1, 9, 0);
  a.commands.type('89RS');
  c.commands.undo();
  c.select(0, 8, 0);
  c.commands.type('T');
  a.select(0, 0, 3);
  a.commands.remove(1);
  session.settle(members);
  // Each member undoes three times. That matches the steps of a and c, whose split is already
  // undone, while b made only one, so its further undos must change nothing.
  for (const round of [[a, b], [c, a], [b, c], [a, b], [c]]) {
    for (const member of round) member.commands.undo();
    session.settle(members);
  }
  for (const { text: now } of members) expect(now.replaceAll('|', '')).toBe('abc def ghi jkl/mno pqr stu/vwx/yzA BCD');
});
