// Phantoms take the room of what they hold without showing it, or show it without taking all of its room.

export interface PhantomLook {
  readonly show: boolean;
  readonly zeroAsc: boolean;
  readonly zeroDesc: boolean;
  readonly zeroWid: boolean;
}

const look = (show: boolean, zeroAsc: boolean, zeroDesc: boolean, zeroWid: boolean): PhantomLook => ({
  show,
  zeroAsc,
  zeroDesc,
  zeroWid,
});

const looks: Readonly<Record<string, PhantomLook>> = {
  '⟡': look(false, false, false, false),
  '⬄': look(false, true, true, false),
  '⇳': look(false, false, false, true),
  '⬍': look(true, true, true, false),
  '⬆': look(true, true, false, false),
  '⬇': look(true, false, true, false),
  '⬌': look(true, false, false, true),
};

/** The look that a phantom's sign asks for. */
export const lookOfPhantom = (sign: string): PhantomLook => looks[sign] ?? looks['⟡']!;

const names = ['show', 'zeroAsc', 'zeroDesc', 'zeroWid'] as const;

/** The sign that says most of a phantom's look. */
export function signOfPhantom(own: PhantomLook): string {
  const score = (other: PhantomLook): number =>
    names.reduce((sum, name) => sum + (own[name] === other[name] ? (name === 'show' ? 4 : 1) : 0), 0);
  const [[best]] = Object.entries(looks).sort(([, one], [, two]) => score(two) - score(one)) as [[string, PhantomLook]];
  return own.show && !own.zeroAsc && !own.zeroDesc && !own.zeroWid ? '⟡' : best;
}
