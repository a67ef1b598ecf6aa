import { type WopiUserAuth, wopiAddress, wopiErrorText } from './wopi.ts';

/** A host forgets a lock after half an hour. */
const refreshMs = 10 * 60_000;

/** A file at its WOPI host, held while somebody edits it. */
export class WopiFile {
  private readonly lock = crypto.getRandomValues(new Uint32Array(4)).join('-');
  private timer: ReturnType<typeof setInterval> | undefined;

  constructor(private readonly access: WopiUserAuth) {}

  private post(path: string, override: string, body: Uint8Array<ArrayBuffer> | null = null): Promise<Response> {
    const headers = { 'X-WOPI-Override': override, 'X-WOPI-Lock': this.lock };
    // What is sent at last outlives the page; browsers do that for short requests.
    const keepalive = (body?.length ?? 0) < 60_000;
    return fetch(wopiAddress(this.access, path), { method: 'POST', headers, body, keepalive });
  }

  /** False where somebody else holds the file, or the host lets nobody do so. */
  async hold(): Promise<boolean> {
    const answer = await this.post('', 'LOCK').catch(() => null);
    if (!answer?.ok) return false;
    this.timer = setInterval(() => void this.post('', 'REFRESH_LOCK').catch(() => undefined), refreshMs);
    return true;
  }

  async write(bytes: Uint8Array<ArrayBuffer>): Promise<void> {
    const { ok, status } = await this.post('/contents', 'PUT', bytes);
    if (!ok) throw new Error(wopiErrorText(status));
  }

  /** Others may change the file again. */
  release(): void {
    if (this.timer === undefined) return;
    clearInterval(this.timer);
    this.timer = undefined;
    void this.post('', 'UNLOCK').catch(() => undefined);
  }
}
