import { crc32 } from '#pravik/common/base/zip/crc32.ts';
import { changedMeanwhile, lockRefusal, toUtf7, type WopiUserAuth, wopiAddress, wopiErrorText } from './wopi.ts';

/** A host forgets a lock after half an hour. */
const refreshMs = 10 * 60_000;

/** Answers whether no other page of this browser has the file, and keeps them from it as long as this one is there. */
function isAlone(name: string): Promise<boolean> {
  return new Promise((resolve) => {
    const hold = (lock: Lock | null): Promise<void> | null => {
      resolve(lock !== null);
      return lock && new Promise(() => undefined);
    };
    if (!navigator.locks) resolve(false);
    else navigator.locks.request(name, { ifAvailable: true }, hold).catch(() => resolve(false));
  });
}

/** Which version of the file an answer is about, where the host says so. */
const versionIn = ({ headers }: Response): string | null => headers.get('X-WOPI-ItemVersion');

/** A file at its WOPI host, held while somebody edits it. */
export class WopiFile {
  private lock = crypto.getRandomValues(new Uint32Array(4)).join('-');
  private readonly name: string;
  private timer: ReturnType<typeof setInterval> | undefined;
  /** What the host's file holds as long as nobody else has changed it. */
  private readonly known = new Set<number>();
  /** How the host calls what was written last: some make another file of it than they got. */
  private written: string | null = null;
  /** Others could hold the file since it was read or written here. */
  private wasFree = false;

  constructor(private readonly access: WopiUserAuth) {
    this.name = `wopi-lock-${access.wopiSrc}`;
  }

  private post(
    path: string,
    override: string,
    body: Uint8Array<ArrayBuffer> | null = null,
    more: Record<string, string> = {},
  ): Promise<Response> {
    const headers = { 'X-WOPI-Override': override, 'X-WOPI-Lock': this.lock, ...more };
    // What is sent at last outlives the page; browsers do that for short requests.
    const keepalive = (body?.length ?? 0) < 60_000;
    return fetch(wopiAddress(this.access, path), { method: 'POST', headers, body, keepalive });
  }

  /** Answers why the file can't be held: somebody else does so, or the host lets nobody. Empty where it is held. */
  async hold(): Promise<string> {
    await this.takeLeftLock();
    const answer = await this.post('', 'LOCK').catch(() => null);
    if (!answer) return lockRefusal(null);
    if (!answer.ok) return lockRefusal(answer.status, answer.headers.get('X-WOPI-LockFailureReason'));
    clearInterval(this.timer);
    this.timer = setInterval(() => void this.post('', 'REFRESH_LOCK').catch(() => undefined), refreshMs);
    return '';
  }

  /** A page that broke off has left the file locked: who comes back goes on with that lock, and is not kept out by it. */
  private async takeLeftLock(): Promise<void> {
    if (!(await isAlone(this.name))) return;
    try {
      this.lock = localStorage.getItem(this.name) ?? this.lock;
      localStorage.setItem(this.name, this.lock);
    } catch {
      // The browser keeps nothing for this page: the host forgets the lock in time.
    }
  }

  /** Gives the file another name, without its ending; answers the one that the host has made of it. */
  async rename(name: string): Promise<string> {
    const answer = await this.post('', 'RENAME_FILE', null, { 'X-WOPI-RequestedName': toUtf7(name) });
    if (!answer.ok) throw new Error(answer.headers.get('X-WOPI-InvalidFileNameError') || wopiErrorText(answer.status));
    const { Name } = (await answer.json().catch(() => ({}))) as { Name?: unknown };
    return typeof Name === 'string' && Name ? Name : name;
  }

  /** Tells what the file was when it was read. */
  wasRead(bytes: Uint8Array): void {
    this.known.add(crc32(bytes));
  }

  async write(bytes: Uint8Array<ArrayBuffer>): Promise<void> {
    const sum = crc32(bytes);
    const put = (): Promise<Response> => {
      // The answer may get lost.
      this.known.add(sum);
      return this.post('/contents', 'PUT', bytes);
    };
    let answer = this.wasFree ? null : await put();
    if (!answer || answer.status === 409) {
      await this.holdAgain();
      answer = await put();
    }
    if (!answer.ok) throw new Error(wopiErrorText(answer.status));
    this.known.clear();
    this.known.add(sum);
    this.written = versionIn(answer);
  }

  /** Hosts forget the locks of devices that have slept. Whoever changed the file meanwhile must not lose that. */
  private async holdAgain(): Promise<void> {
    this.wasFree = true;
    const refusal = await this.hold();
    if (refusal) throw new Error(refusal);
    const answer = await fetch(wopiAddress(this.access, '/contents'), { cache: 'no-store' });
    if (!answer.ok) throw new Error(wopiErrorText(answer.status));
    const version = versionIn(answer);
    const isWritten = version !== null && version === this.written;
    const now = new Uint8Array(await answer.arrayBuffer());
    // One that is new has nothing yet.
    if (!isWritten && now.length > 0 && !this.known.has(crc32(now))) throw new Error(changedMeanwhile);
    this.wasFree = false;
  }

  /** Others may change the file again. */
  release(): void {
    if (this.timer === undefined) return;
    clearInterval(this.timer);
    this.timer = undefined;
    this.wasFree = true;
    void this.post('', 'UNLOCK').catch(() => undefined);
    try {
      localStorage.removeItem(this.name);
    } catch {
      // Nothing was kept.
    }
  }
}
