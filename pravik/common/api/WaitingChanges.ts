/** Where somebody has asked for a change that comes later. It follows what is edited around it. */
export interface HeldPlace {
  /** Makes the change there. Who has gone on elsewhere stays there. False where the place is gone. */
  change(make: () => void): boolean;
  /** Nothing comes there any more. */
  drop(): void;
}

/** The place of somebody who has no document. */
export const nowhere: HeldPlace = { change: () => false, drop: () => {} };

/** An editor, as far as changes wait for it. */
export interface PlacedEditor {
  holdPlace(): HeldPlace;
  /** Whether somebody is in the middle of something that a change would disturb; `hasGoneOn` if they have edited since. */
  isBusy(hasGoneOn: boolean): boolean;
  tellPlaceGone(): void;
  /** Has files of the document wait. */
  waitForChange<T>(change: Promise<T>): Promise<T>;
}

/**
 * Changes come where the person was who asked for them. Some come before that person goes elsewhere, others have their place
 * held, and what changes nothing has none. What is 'fixed' is held, too, and being made for that place.
 */
export type WaitingPlace = 'left last' | 'held' | 'fixed' | 'none';

const heldPlaces: readonly WaitingPlace[] = ['held', 'fixed'];

interface Waiting {
  /** Later ones have larger numbers. */
  readonly number: number;
  readonly where: WaitingPlace;
  /** Null as long as it can't be made. */
  make: (() => void) | null;
  place: HeldPlace | null;
  /** Nothing has been changed since somebody asked for it. */
  isLast: boolean;
}

/** Milliseconds after which somebody may have ended what a change would disturb. */
const untilFree = 50;

/**
 * Changes that wait for what they show: their fonts and pictures, or something without which they can't be made. Most can be
 * had at once all the same: whoever edits on or asks for the file gets them, in their order.
 */
export class WaitingChanges {
  private readonly waiting = new Set<Waiting>();
  private count = 0;
  private running: Waiting | null = null;

  constructor(
    private readonly onLateArrival: () => void,
    private readonly editor: PlacedEditor | null = null,
  ) {}

  /** `load` calls back once all is there, which may be at once. */
  add(make: () => void, load: (onArrival: () => void) => void, where: WaitingPlace = 'left last'): void {
    const one = this.wait(where, make);
    load(() => {
      if (!this.waiting.has(one)) this.onLateArrival();
      // A part of the change that runs.
      else if (this.running && !one.place) this.make(one);
      else this.settle(one);
    });
    // A change that runs may be at a place that the person has left.
    const isHeld = heldPlaces.includes(where) || (where === 'left last' && this.running !== null);
    if (isHeld && this.waiting.has(one)) one.place = this.editor?.holdPlace() ?? null;
  }

  /**
   * Makes a change that can't be made without what is coming; none where that is null. Answers whether it was made: it may have
   * been taken back, or its place be gone.
   */
  async after<T>(coming: Promise<T>, change: (arrived: NonNullable<T>) => void): Promise<boolean> {
    const one = this.wait('held', null);
    one.place = this.editor?.holdPlace() ?? null;
    try {
      const arrived = await coming;
      if (arrived === null) return false;
      return await new Promise((resolve) => {
        let isMade = false;
        one.make = () => {
          isMade = true;
          change(arrived as NonNullable<T>);
        };
        this.settle(one, () => resolve(isMade));
      });
    } finally {
      this.forget(one);
    }
  }

  /** The same for what is on this device already. A file that somebody asks for meanwhile has it. */
  afterReading<T>(coming: Promise<T>, change: (arrived: NonNullable<T>) => void): Promise<boolean> {
    return this.after(this.editor?.waitForChange(coming) ?? coming, change);
  }

  private wait(where: WaitingPlace, make: Waiting['make']): Waiting {
    const one: Waiting = { number: this.count++, where, make, place: null, isLast: true };
    this.waiting.add(one);
    return one;
  }

  /** Makes what has all that it needs, as soon as it disturbs nobody. */
  private settle(one: Waiting, onEnd: () => void = () => {}): void {
    if (this.waiting.has(one) && one.place && (this.running || this.editor?.isBusy(!one.isLast))) {
      setTimeout(() => this.settle(one, onEnd), untilFree);
      return;
    }
    try {
      if (this.waiting.has(one)) this.runAll((other) => other === one || other.where === 'left last', one);
    } finally {
      onEnd();
    }
  }

  /** Makes all that can be made. What a change does itself does not count as going on: only those before it are made. */
  run(): void {
    this.runAll(() => true);
  }

  /** The person goes elsewhere, where nothing must come that was meant for the place before. */
  leavePlace(): void {
    this.runAll(({ where }) => where === 'left last');
  }

  private runAll(isMeant: (one: Waiting) => boolean, last: Waiting | null = null): void {
    const end = this.running?.number ?? Number.POSITIVE_INFINITY;
    for (const one of this.waiting) {
      if (one.number > end) break;
      if (one.make && isMeant(one)) this.make(one);
      if (one === last) break;
    }
  }

  private make(one: Waiting): void {
    const { make, place } = one;
    const outer = this.running;
    this.running = one;
    this.waiting.delete(one);
    try {
      if (!place) make!();
      else if (!place.change(make!)) this.editor?.tellPlaceGone();
    } finally {
      this.running = outer;
    }
  }

  /** There are some that the document's file will have. */
  get hasChanges(): boolean {
    return [...this.waiting].some(({ make, where }) => make && where !== 'none');
  }
  /** Nothing that somebody has asked for is still on its way. */
  get isEmpty(): boolean {
    return this.waiting.size === 0;
  }
  /** Work has begun on what stands where it is now: others change nothing before its end. */
  get needsRest(): boolean {
    return [...this.waiting].some(({ where }) => where === 'fixed' || where === 'none');
  }

  /** The document was changed: what waits is no longer the last that somebody has done. */
  noteChange(): void {
    for (const one of this.waiting) one.isLast = false;
  }
  /** Takes back what somebody has asked for last, if that is still on its way. Answers whether it was. */
  takeBack(): boolean {
    const last = [...this.waiting].findLast(({ where, isLast }) => heldPlaces.includes(where) && isLast);
    if (last) this.forget(last);
    return last !== undefined;
  }

  /** Somebody no longer wants a change. */
  drop(make: () => void): void {
    for (const one of this.waiting) if (one.make === make) this.forget(one);
  }
  private forget(one: Waiting): void {
    one.place?.drop();
    this.waiting.delete(one);
  }

  /** The document that they belong to is closed. */
  clear(): void {
    for (const one of this.waiting) this.forget(one);
  }
}
