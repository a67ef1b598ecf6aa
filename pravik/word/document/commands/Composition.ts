/** What an input method composes: each state takes the place of the one before. */
export class Composition {
  text = '';
  /** Nothing is composed yet: what stands there is the text that it takes in. */
  isNew = true;
  /** The last state stands there; all that remains is to see whether it fits. */
  isOver = false;
  /** When it has changed last. */
  lastTime = Date.now();
  /** How many UTF-16 units the cursor stands before its end. */
  fromEnd = 0;

  constructor(
    /** The last step of the history before it, and where the cursor was then. */
    readonly step: number,
    readonly state: readonly object[],
    /** It takes the place of other text. */
    readonly isOverText: boolean,
  ) {}
}
