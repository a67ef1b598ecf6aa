// Everybody makes the same changes in the same order, and so has the same document. Should a change turn out otherwise for
// somebody all the same, nobody goes on with another document than the rest sees: after each quiet moment, all tell the
// fingerprint of what they have. Where two differ, somebody opens the session's file once more out of sight, and makes all of
// the list there. What comes of that, and what another one has, too, takes the place of what is shown.

/** What somebody's document is like with the changes up to an entry. */
interface Said {
  readonly index: number;
  readonly text: string;
  /** Nothing but the list has led there. */
  readonly isOfList: boolean;
}

export interface AgreementHost {
  signal(text: string): void;
  /** Opens the session's file once more, out of sight, and makes all of the list there. Its fingerprints come to `takeReread`. */
  reread(): void;
  endRereading(): void;
  /** That document takes the place of the shown one. Answers whether it could be done at this moment. */
  replace(): boolean;
}

/** Milliseconds that somebody leaves to each who is to look before him. */
const turnMs = 10_000;
/** Milliseconds in which others can come to the same as the list has led to here. */
const rereadingMs = 60_000;
/** The least time from one rereading to the next, which doubles each time. */
const firstPause = 30_000;
const longestPause = 3_600_000;

export class Agreement {
  private own: Said | null = null;
  private readonly others = new Map<string, Said>();
  /** What the list has led to in the document out of sight. */
  private reread: Said | null = null;
  private rereadSince = 0;
  private toldOfList = '';
  private doubtSince = 0;
  private pause = firstPause;
  private nextRereading = 0;

  constructor(
    private readonly member: string,
    private readonly host: AgreementHost,
  ) {}

  takeOwn(said: Said): void {
    this.own = said;
    this.tellOwn();
    this.judge();
  }
  takeReread(index: number, text: string): void {
    this.reread = { index, text, isOfList: true };
    this.judge();
  }
  /** Answers false for a signal that says something else. */
  take(member: string, signal: string): boolean {
    const [, kind, index, text] = /^(has|list) (\d{1,9}) ([\da-f]{1,8})$/.exec(signal) ?? [];
    if (!text) return false;
    this.others.set(member, { index: Number(index), text, isOfList: kind === 'list' });
    this.judge();
    return true;
  }
  leave(member: string): void {
    this.others.delete(member);
  }

  /** Who has come since, or has missed it, hears it now. */
  tellOwn(): void {
    if (this.own) this.tell(this.own);
  }
  private tell({ index, text, isOfList }: Said): void {
    this.host.signal(`${isOfList ? 'list' : 'has'} ${index} ${text}`);
  }

  /** What others say of the document as it is here, with the last entry. */
  private get toCompare(): [member: string, said: Said][] {
    return [...this.others].filter(([, { index }]) => index === this.own?.index);
  }

  /** Called each second, and when there is something new. */
  judge(): void {
    const { own, reread } = this;
    const now = Date.now();
    if (this.rereadSince && now - this.rereadSince > rereadingMs) this.endRereading();
    if (!own) return;
    const others = this.toCompare;
    if (this.rereadSince) {
      if (reread?.index !== own.index) return;
      if (reread.text === own.text) {
        this.own = reread;
        this.tellOwn();
        this.endRereading();
      } else if (others.some(([, { text }]) => text === reread.text)) {
        // One document that came out otherwise may be due to this device. Two are right.
        if (this.host.replace()) this.onReplaced();
      } else if (this.toldOfList !== reread.text) {
        this.toldOfList = reread.text;
        this.tell(reread);
      }
      return;
    }
    const differing = others.filter(([, { text }]) => text !== own.text);
    // What the list has led to is right, whatever others have.
    if (!differing.length || own.isOfList) {
      this.doubtSince = 0;
      return;
    }
    this.doubtSince ||= now;
    const isKnown = differing.some(([, { isOfList }]) => isOfList);
    const wait = isKnown ? 0 : this.placeAmong(others) * turnMs;
    if (now < this.nextRereading || now - this.doubtSince < wait) return;
    this.rereadSince = now;
    this.nextRereading = now + this.pause;
    this.pause = Math.min(this.pause * 2, longestPause);
    this.host.reread();
  }

  /** So many look before this person: first those with whom the fewest agree. */
  private placeAmong(others: readonly (readonly [member: string, said: Said])[]): number {
    const all = [...others, [this.member, this.own!] as const];
    const countOf = (said: Said): number => all.filter(([, { text }]) => text === said.text).length;
    const ranked = all
      .filter(([, { isOfList }]) => !isOfList)
      .sort(([one, said], [other, else_]) => countOf(said) - countOf(else_) || (one < other ? -1 : 1));
    return ranked.findIndex(([member]) => member === this.member);
  }

  private onReplaced(): void {
    this.own = this.reread;
    this.tellOwn();
    this.forgetRereading();
  }
  private endRereading(): void {
    this.host.endRereading();
    this.forgetRereading();
  }
  private forgetRereading(): void {
    this.reread = null;
    this.rereadSince = 0;
    this.toldOfList = '';
    this.doubtSince = 0;
  }
}
