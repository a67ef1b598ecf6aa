import { localStorage } from '../../../../../common/main/lib/core/localStorage.ts';

const key = (): string => `${localStorage.getPrefix()}list-settings-recent-numbers`;

/** The kinds of numbers that were used last, of those that the list does not offer anyway. */
export class RecentFormats {
  recentNumTypes: number[];
  readonly nMaxRecent = 5;

  constructor(
    /** What the list offers. */
    private readonly _arrNumbers: readonly number[],
  ) {
    const stored = (localStorage.getItem(key()) ?? '').split(';').filter(Boolean).map(Number);
    this.recentNumTypes = stored.filter((format) => Number.isInteger(format)).slice(0, this.nMaxRecent);
  }

  checkRecentNum(format: number | null | undefined): void {
    if (format === null || format === undefined || this._arrNumbers.includes(format)) return;
    const others = this.recentNumTypes.filter((one) => one !== format);
    this.recentNumTypes = [format, ...others].slice(0, this.nMaxRecent);
    this.saveRecentNum();
  }

  saveRecentNum(): void {
    localStorage.setItem(key(), this.recentNumTypes.join(';'));
  }
}
