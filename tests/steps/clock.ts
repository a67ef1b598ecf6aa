const firstTime = 1e12;
let time = firstTime;

/** From now on time passes only when somebody says so: files tell when they were written. */
export function stopClock(): void {
  time = firstTime;
  if (Date.now() === time) return;
  const Real = Date;
  globalThis.Date = class extends Real {
    constructor(...given: []) {
      super(...((given.length ? given : [time]) as []));
    }
    static override now = (): number => time;
  } as DateConstructor;
}

/** People do nothing for so many milliseconds. */
export function passTime(milliseconds: number): void {
  time += milliseconds;
}
