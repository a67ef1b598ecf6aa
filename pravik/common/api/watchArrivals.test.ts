/*
 * Runs watchArrivals against a made-up page on a fake clock and notes when, if at all, it gives
 * up. Each case lists the milliseconds at which files are complete, and the page reveals a file
 * from that moment on. The expected end is the last arrival plus the patience that applies: 70000
 * + 30000 with no server, 5000 + 600000 while one answers, 5000 + 4000 once the scripts have run
 * in vain.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { watchArrivals } from './watchArrivals.ts';

const patience = 30_000;

afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

test.each([
  ['files come one after the other', { arrivals: [20_000, 45_000, 70_000], isAlive: false }, 100_000],
  ['one file takes minutes while the server answers', { arrivals: [5000, 200_000], isAlive: true }, undefined],
  ['the server answers, but for ten minutes with no file', { arrivals: [5000], isAlive: true }, 605_000],
  ['nothing comes, and no server answers', { arrivals: [], isAlive: false }, 30_000],
  ['the server answers that a file is missing', { arrivals: [5000], isAlive: true, status: 404 }, 35_000],
  ['a script has failed, and others may come', { arrivals: [5000], isAlive: true, hasBrokenScript: true }, 35_000],
  ['the scripts have run, and nobody speaks', { arrivals: [5000], isAlive: true, hasRun: true }, 9000],
])(
  '%s',
  async (_name, {
    arrivals,
    isAlive,
    status = 200,
    hasBrokenScript,
    hasRun = false,
  }: {
    arrivals: number[];
    isAlive: boolean;
    status?: number;
    hasBrokenScript?: boolean;
    hasRun?: boolean;
  }, end) => {
    vi.useFakeTimers({ now: 0 });
    const files = arrivals.map((responseEnd) => ({
      name: `https://h/${responseEnd}.js`,
      responseEnd,
      responseStatus: status,
      initiatorType: 'script',
    }));
    vi.stubGlobal('fetch', async (name: string) => {
      if (!isAlive) throw new TypeError('no network');
      // The question to the server is listed as a resource too, under the page's own address. If
      // it counted as a file, each answer would restart the silence, and the ten-minute case would
      // not end at 605000.
      files.push({ name, responseEnd: Date.now(), responseStatus: 200, initiatorType: 'fetch' });
    });
    const performance = {
      now: () => Date.now(),
      getEntriesByType: () => files.filter(({ responseEnd }) => responseEnd <= Date.now()),
      getEntriesByName: () => [],
    };
    const location = { href: 'https://h/' };
    const document = {
      get readyState() {
        return hasRun && Date.now() > 5000 ? 'complete' : 'interactive';
      },
    };
    const page = { performance, hasBrokenScript, location, document } as unknown as Window;
    let given: number | undefined;
    const stop = watchArrivals(
      () => page,
      patience,
      () => {
        given = Date.now();
      },
      4000,
    );
    // Past the latest expected end, 605000, but short of 800000, when the page whose last file
    // comes at 200000 would be given up as well.
    await vi.advanceTimersByTimeAsync(700_000);
    stop();
    expect(given).toBe(end);
  },
);
