import { Member, openText, useFontPack } from '../coediting/coEditingMember.ts';
import { Session } from '../coediting/coEditingSession.ts';
import { stopClock } from './clock.ts';

// Two people write in one text without hearing of each other. Once both have all, the first one takes back what he has done:
// then the text is what the other one alone has made of it. A few steps are enough for that: --steps 4.

export { Member, useFontPack };

type Engine = typeof import('./takenBack.ts');

interface Step {
  readonly who: number;
  readonly do: string;
  readonly at: Parameters<Member['select']>;
}

const p = (text: string): string => `<w:p><w:r><w:t xml:space="preserve">${text}</w:t></w:r></w:p>`;
const lines = ['abc def ghi', 'jkl mno pqr', 'stu', 'vwx yz'];
const body = lines.map(p).join('');

const commands: Readonly<Record<string, (member: Member, text: string) => unknown>> = {
  type: ({ commands: { type } }, text) => type(text),
  enter: ({ commands: { enter } }) => enter(),
  remove: ({ commands: { remove } }) => remove(1),
  removeBefore: ({ commands: { remove } }) => remove(-1),
  bold: ({ commands: { bold } }) => bold(true),
};
const often = ['type', 'type', 'type', 'enter', 'remove', 'remove', 'removeBefore', 'bold'];
/** Where words and lines begin and end, people meet. */
const offsets = [0, 4, 8, 11, 99];

export const anyStep = (random: (count: number) => number): Step => ({
  who: random(3) ? 1 : 0,
  do: often[random(often.length)]!,
  at: [random(lines.length), offsets[random(offsets.length)]!, random(3) ? 0 : 1 + random(8)],
});

const textOf = ({ text }: Member): string => text.replace(/b:|\|/g, '');
const linesOf = ({ document }: Member): string[] => document.Content.map((line) => line.Get_Id());

const ready = new Set<string>();
let opened: Uint8Array | undefined;

export async function run(
  steps: readonly Step[],
  engineOf: (name: string) => Promise<Engine>,
): Promise<string | undefined> {
  stopClock();
  const join = async (name: string): Promise<Member> => {
    const engine = await engineOf(name);
    if (!ready.has(name)) await engine.useFontPack();
    ready.add(name);
    opened ??= openText(body);
    return new engine.Member(name, body, opened);
  };
  const [first, other, alone] = [await join('a'), await join('b'), await join('c')];
  const before = linesOf(first);
  for (const [index, { who, do: name, at }] of steps.entries())
    for (const member of who ? [other, alone] : [first]) {
      member.select(...at);
      commands[name]!(member, String.fromCodePoint(0x410 + index).repeat(2));
    }
  const results = [first, alone].map(textOf);
  // What both have removed comes back to both.
  const isGone = (sign: string): boolean => results.every((text) => !text.includes(sign));
  const linesLeft = [first, alone].map(linesOf);
  const areJoined = before.some((line) => linesLeft.every((left) => !left.includes(line)));
  // One blank is like another.
  const blanksIn = (text: string): number => text.split(' ').length;
  const haveLostBlanks = results.every((text) => blanksIn(text) < blanksIn(lines.join('')));
  if (areJoined || haveLostBlanks || [...lines.join('').replaceAll(' ', '')].some(isGone)) return undefined;
  const session = new Session();
  session.settle([first, other]);
  const merged = textOf(first);
  while (first.shared.Can_Undo()) first.commands.undo();
  session.settle([first, other]);
  const [left, wanted] = [first, alone].map(textOf) as [string, string];
  // The other may have joined lines where the first one had begun a new one: nobody knows which end of a line is left there.
  const isEndLeft = left.length > wanted.length && left.replaceAll('/', '') === wanted.replaceAll('/', '');
  const linesNow = linesOf(alone);
  if (isEndLeft && before.some((line) => !linesNow.includes(line))) return undefined;
  return left === wanted ? undefined : `left: ${left}, not ${wanted}, after ${merged}`;
}
