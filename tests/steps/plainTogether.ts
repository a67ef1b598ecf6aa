import { anyStep as anyStepOf, run as runSteps } from './textsTogether.ts';

// Several people write in one text at once and do nothing but what everybody does all the time: so few steps meet far more often.

export { Member, useFontPack } from './textsTogether.ts';

const plain = ['type', 'enter', 'remove', 'cut', 'undo', 'redo'];

export const anyStep: typeof anyStepOf = (random) => anyStepOf(random, plain);

export function run(...given: Parameters<typeof runSteps>): ReturnType<typeof runSteps> {
  return runSteps(...given);
}
