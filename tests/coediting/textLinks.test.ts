/*
 * Checks how links fare when two members edit one document at the same time, both as link objects
 * and as fields with an instruction. Members join with the same body, work apart and meet through
 * a Session: take brings one member's work in ahead, settle brings both to the same state. Equal
 * texts, targets and binaries then show that they agree. The last test needs a single member and
 * moves the parts of a field between paragraphs by hand.
 */
import { expect, test } from 'vitest';
import { fieldtype_HYPERLINK } from '#pravik/common/base/codes/fieldTypes.ts';
import { para_Hyperlink } from '#pravik/common/base/codes/paraItems.ts';
import { CHyperlinkProperty } from '#pravik/common/interaction/CHyperlinkProperty.ts';
import type { ParaHyperlink } from '#pravik/word/fields/ParaHyperlink.ts';
import type { Paragraph } from '#pravik/word/paragraph/Paragraph.ts';
import type { Member } from './coEditingMember.ts';
import { Session } from './coEditingSession.ts';
import { join, p } from './sharedTexts.ts';

const address = 'https://exmple.org/pge';
const mark = (type: string): string => `<w:r><w:fldChar w:fldCharType="${type}"/></w:r>`;
const code = `<w:r><w:instrText>HYPERLINK "${address}"</w:instrText></w:r>`;
const shown = `<w:r><w:t>${address}</w:t></w:r>`;
const field = `<w:p>${mark('begin')}${code}${mark('separate')}${shown}${mark('end')}</w:p>`;

function correct({ document, select, commands }: Member, before: string): void {
  for (let offset = 0; document.getTextBeforeCursor(before.length) !== before; offset++) select(0, offset, 0);
  commands.type('a');
}

/** What a link says, and where it leads. */
function linkOf({ document, text }: Member): string[] {
  const paragraph = document.GetCurrentParagraph(true)!;
  const [link] = paragraph.linksAtCursor();
  return [text.replaceAll('|', ''), link?.Value ?? paragraph.GetAllFields()[0]!.InstructionLine];
}

const atLink =
  (method: 'ModifyHyperlink' | 'RemoveHyperlink', Value = '') =>
  ({ document, select }: Member): void => {
    // Offset 5 lies within 'two' of 'one two', the word from 4 to 7 that carries the link.
    select(0, 5, 0);
    document.edit(0, () => document.onTarget(method, new CHyperlinkProperty({ Value })));
  };
const leadTo = (target: string) => atLink('ModifyHyperlink', target);
const removeLink = atLink('RemoveHyperlink');

test.each<[kind: string, body: string, codeFor: (target: string) => string]>([
  ['link', p(address), (target) => target],
  ['field', field, (target) => `HYPERLINK "${target}"`],
])('a %s whose address two correct at once leads to what has come of both', async (kind, body, codeFor) => {
  const to = (target: string): string[] => [target, codeFor(target)];
  for (const isFirst of [true, false]) {
    const [a, b] = [await join('a', body), await join('b', body)];
    const session = new Session();
    if (kind === 'link') {
      a.select(0, 0, address.length);
      a.document.edit(0, () => a.document.onTarget('AddHyperlink', new CHyperlinkProperty({ Value: address })));
    }
    session.settle([a, b]);
    correct(a, 'https://ex');
    correct(b, 'org/p');
    session.take(isFirst ? a : b);
    session.settle([a, b]);
    const seen = (): unknown => [linkOf(a), linkOf(b), a.binary === b.binary];
    const both = to('https://example.org/page');
    expect(seen()).toEqual([both, both, true]);
    // An undo takes back one's own letter alone: without a's the host is exmple again while page
    // stays, without b's it is the other way round.
    const ofOther = [to('https://exmple.org/page'), to('https://example.org/pge')];
    for (const [at, member] of [a, b].entries()) {
      member.commands.undo();
      session.settle([a, b]);
      expect(seen()).toEqual([ofOther[at], ofOther[at], true]);
      member.commands.redo();
      session.settle([a, b]);
      expect(seen()).toEqual([both, both, true]);
    }
  }
});

test.each<[what: string, works: readonly [(member: Member) => void, (member: Member) => void], targets: string[]]>([
  ['lead elsewhere', [leadTo('https://a.example'), leadTo('https://b.example')], ['https://b.example']],
  ['lead elsewhere and remove', [leadTo('https://a.example'), removeLink], []],
  ['remove and lead elsewhere', [removeLink, leadTo('https://b.example')], []],
])(
  'of a link that two %s at once, no empty one is left, also where the second one wants his all the same',
  async (_what, works, targets) => {
    const members = [await join('a', p('one two')), await join('b', p('one two'))] as const;
    const session = new Session();
    const [a, b] = members;
    a.select(0, 4, 3);
    a.document.edit(0, () => a.document.onTarget('AddHyperlink', new CHyperlinkProperty({ Value: address })));
    session.settle(members);
    for (const [at, member] of members.entries()) works[at]!(member);
    session.take(a);
    session.settle(members);
    // If there is an offer to b, he takes it here. Where either of the two has removed the link,
    // none may come back even then.
    b.offer?.();
    session.settle(members);
    const links = (a.document.Content[0] as Paragraph).Content.filter(
      ({ Type }) => Type === para_Hyperlink,
    ) as ParaHyperlink[];
    expect([links.map((link) => link.GetValue()), a.binary === b.binary]).toEqual([targets, true]);
  },
);

test('a field whose beginning has gone to the next line is not inside itself until that is laid out', async () => {
  const { document } = await join(
    'a',
    `<w:p>${mark('begin')}${code}</w:p><w:p>${mark('separate')}${shown}${mark('end')}</w:p>`,
  );
  document.RecalculateAllAtOnce(true);
  const [line, next] = document.GetAllParagraphs({ All: true }) as [Paragraph, Paragraph];
  const [link] = next.GetAllFields();
  // Taken from the back and put in at the front one by one, the items keep their order. The last
  // item stays behind in the first paragraph.
  for (const item of line.Content.slice(0, -1).toReversed()) {
    line.RemoveFromContent(line.Content.indexOf(item), 1);
    next.AddToContent(0, item);
  }
  next.readFields();
  expect([link!.InstructionCF, link!.GetInstruction()?.GetType()]).toEqual([[], fieldtype_HYPERLINK]);
});
