import { Session } from '../coediting/coEditingSession.ts';
import { makeBinary, SheetMember } from '../coediting/sheetEditingMember.ts';
import { stopClock } from './clock.ts';
import { anyStep as anySheetStep, doStep } from './sheetsTogether.ts';

// Two people work in one workbook without hearing of each other. Once both have all, the first one takes back what he has done:
// then the workbook is what the other one alone has made of it. A few steps are enough for that: --steps 2.

export { doStep, SheetMember };

type Engine = typeof import('./sheetsTakenBack.ts');
type Step = Parameters<typeof doStep>[1];

const taking = ['clear', 'removeRows', 'removeCols', 'move', 'sort'];
const often = 'type formula paste merge bold fill insertRows insertCols insertDown insertRight'.split(' ');
const kinds = [...taking, ...often];

export const anyStep = (random: (count: number) => number): Step => ({
  ...anySheetStep(random),
  who: random(2),
  do: kinds[random(kinds.length)]!,
  sheet: 0,
});

const start = makeBinary(
  {
    A1: 'a1',
    B1: 'b1',
    C1: 'c1',
    A2: 'a2',
    B2: 'b2',
    C2: '=A1&"=c2"',
    A3: 'a3',
    B3: 'b3',
    C3: 'c3',
    A4: 'a4',
    B5: 'b5',
  },
  ['First', 'Second'],
);

/** Cells that are there without having anything say nothing. */
const textOf = ({ text }: SheetMember): string =>
  text
    .split('\n')
    .filter((line) => !/^[A-Z]+\d+ $/.test(line))
    .join(' ');

export async function run(
  steps: readonly Step[],
  engineOf: (name: string) => Promise<Engine>,
): Promise<string | undefined> {
  // Two who take away the same, or put it elsewhere, can't both have their way.
  if ([0, 1].every((who) => steps.some((step) => step.who === who && taking.includes(step.do)))) return undefined;
  stopClock();
  const join = async (name: string): Promise<SheetMember> => new (await engineOf(name)).SheetMember(name, start);
  const [first, other, alone] = [await join('a'), await join('b'), await join('c')];
  for (const step of steps)
    for (const member of step.who ? [other, alone] : [first]) (await engineOf(member.name)).doStep(member, step);
  const session = new Session();
  session.settle([first, other]);
  const merged = textOf(first);
  // The other one may hear of each step that goes, or of all at once.
  const isHeard = (steps[0]?.toRow ?? 0) % 2 > 0;
  while (first.history.Can_Undo()) {
    first.history.Undo();
    if (isHeard) session.settle([first, other]);
  }
  session.settle([first, other]);
  // Something had to give way, and they know it.
  if (first.told.length + other.told.length > 0) return undefined;
  const [left, wanted] = [first, alone].map(textOf);
  return left === wanted ? undefined : `left: ${left}\nnot ${wanted}\nafter ${merged}`;
}
