/** Seconds without a byte of any file after which nothing more is expected: connections of phones die without a word. */
const longestSilence = 10;

/** The parts of files that have come so far. */
let parts = 0;

/** Fetches a file, however long it takes, as long as something comes. */
export async function fetchBytes(address: string | URL): Promise<Uint8Array<ArrayBuffer>> {
  const patience = new AbortController();
  let known = parts;
  let silence = 0;
  // The seconds in which the page itself sleeps don't count.
  const watch = setInterval(() => {
    silence = parts === known ? silence + 1 : 0;
    known = parts;
    if (silence >= longestSilence) patience.abort(new Error('no answer'));
  }, 1000);
  const count = new TransformStream<Uint8Array<ArrayBuffer>, Uint8Array<ArrayBuffer>>({
    transform(part, stream) {
      parts++;
      stream.enqueue(part);
    },
  });
  try {
    const response = await fetch(address, { signal: patience.signal });
    if (!response.ok) throw new Error(`HTTP ${response.status}`);
    parts++;
    return new Uint8Array(await new Response(response.body?.pipeThrough(count)).arrayBuffer());
  } finally {
    clearInterval(watch);
  }
}
