import { existsSync, readFileSync, writeFileSync } from 'node:fs';
import { gunzipSync, gzipSync } from 'node:zlib';
import { expect, test } from 'vitest';
import { changesForm } from '../viewer/session/Session.ts';
import type { Member } from './coediting/coEditingMember.ts';
import { Session } from './coediting/coEditingSession.ts';
import { enginesOf } from './coediting/ownEngines.ts';
import type { SheetMember } from './coediting/sheetEditingMember.ts';

// What people have sent stays in the lists of their sessions, and others with an older editor go on to send it. A list of
// each form is kept here. Where this test fails, changes are read in another way than they were written: either read the old
// ones, too, or raise `changesForm`. Then the test makes the list anew, which belongs to the commit.

interface Kept {
  /** What the editors had read, in base64. */
  readonly opened: string;
  readonly changes: readonly (readonly string[])[];
  readonly text: string;
}
type Kind = 'text' | 'sheets';

const pack = (bytes: Uint8Array): string => Buffer.from(bytes).toString('base64');
const unpack = (text: string): Uint8Array => new Uint8Array(Buffer.from(text, 'base64'));

const p = (text: string): string => `<w:p><w:r><w:t>${text}</w:t></w:r></w:p>`;
const body = p('one two three four five') + p('six seven eight nine');

const textEngineOf = enginesOf<typeof import('./coediting/coEditingMember.ts')>('coEditingMember.ts', (engine) =>
  engine.useFontPack(),
);
const sheetEngineOf = enginesOf<typeof import('./coediting/sheetEditingMember.ts')>('sheetEditingMember.ts');

const joinText = async (name: string, opened: Uint8Array): Promise<Member> =>
  new (await textEngineOf(name)).Member(name, body, opened);
const joinSheets = async (name: string, opened: Uint8Array): Promise<SheetMember> =>
  new (await sheetEngineOf(name)).SheetMember(name, opened);

async function workInText(session: Session): Promise<Kept> {
  const { openText } = await textEngineOf('begun');
  const opened = openText(body);
  const member = await joinText('a', opened);
  const { commands, select } = member;
  const steps = [
    () => commands.type('XY'),
    () => commands.bold(true),
    () => commands.enter(),
    () => commands.remove(1),
    () => commands.align(2),
    () => commands.list('number'),
    () => commands.comment(),
    () => commands.note(),
    () => commands.undo(),
    () => commands.section(),
    () => commands.table(),
    () => commands.row(),
  ];
  for (const [at, step] of steps.entries()) {
    if (step !== steps.at(-1)) select(at % 2, 4, 3);
    step();
    session.settle([member]);
  }
  return { opened: pack(opened), changes: [], text: member.text };
}

async function workInSheets(session: Session): Promise<Kept> {
  const { makeBinary } = await sheetEngineOf('begun');
  const opened = makeBinary({ A1: '3', A2: '1', B2: '=A1*2' }, ['First', 'Other']);
  const member = await joinSheets('a', opened);
  member.edit((ws) => ws.getRange2('C1')!.setValue('=SUM(A1:A3)&Other!B1'));
  member.edit((ws) => ws.getRange2('A1:B2')!.setBold(true));
  member.edit((ws) => ws.insertRowsBefore(1, 2));
  member.edit((ws) => ws.setName('New'));
  member.comment(0, 0, 'Why?');
  member.edit((ws) => ws.setColWidth(20, 1, 1));
  session.settle([member]);
  member.history.Undo();
  for (const [what, change] of Object.entries(member.others)) if (!/pivot|slicer/.test(what)) member.edit(change);
  session.settle([member]);
  return { opened: pack(opened), changes: [], text: member.text };
}

async function record(): Promise<Record<Kind, Kept>> {
  const [text, sheets] = [new Session(), new Session()];
  const made = { text: await workInText(text), sheets: await workInSheets(sheets) };
  const changesOf = ({ entries }: Session): string[][] => entries.map(({ changes }) => changes.map(pack));
  return {
    text: { ...made.text, changes: changesOf(text) },
    sheets: { ...made.sheets, changes: changesOf(sheets) },
  };
}

test('what was sent earlier in this form is still read as it was meant', async () => {
  const file = new URL(`sessions/form-${changesForm}.gz`, import.meta.url);
  if (!existsSync(file) && !process.env.CI) writeFileSync(file, gzipSync(JSON.stringify(await record())));
  const kept = JSON.parse(gunzipSync(readFileSync(file)).toString()) as Record<Kind, Kept>;
  const members = {
    text: await joinText('b', unpack(kept.text.opened)),
    sheets: await joinSheets('b', unpack(kept.sheets.opened)),
  };
  for (const kind of ['text', 'sheets'] as const) {
    const session = new Session();
    for (const changes of kept[kind].changes) session.entries.push({ member: 'a', changes: changes.map(unpack) });
    session.tell(members[kind]);
    expect(members[kind].text, kind).toBe(kept[kind].text);
  }
});
