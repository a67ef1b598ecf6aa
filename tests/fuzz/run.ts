import { readFileSync, rmSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { useFontPack } from '../fontPack.ts';
import { damageFile, damageTag, randomFrom } from './damage.ts';
import { isKnown, travel } from './journey.ts';
import { type Sample, samples } from './samples.ts';

// One worker of scripts/fuzz.mjs, which tells it what to do, and ends it where a file takes too long.

/** What the worker is told: to travel with the damaged files of these numbers. */
interface Order {
  readonly seed: number;
  readonly first: number;
  readonly step: number;
  /** Where files are while they are on their way, and stay that have failed. */
  readonly folder: string;
  readonly files: readonly string[];
}

const mostMemory = 1_500_000_000;

const kindOf = (path: string): string => path.slice(path.lastIndexOf('.') + 1).toLowerCase();

process.once('message', async ({ seed, first, step, folder, files }: Order) => {
  await useFontPack();
  const given = files.filter((file) => isKnown(kindOf(file)));
  const all: Sample[] = given.length
    ? given.map((file) => ({ kind: kindOf(file), bytes: new Uint8Array(readFileSync(file)) }))
    : samples();
  /** How many letters the samples show. */
  const letters = new Map<Sample, number>();
  for (let number = first; ; number += step) {
    const sample = all[number % all.length]!;
    const { kind, bytes } = sample;
    const random = randomFrom(seed * 1_000_003 + number);
    // Every other file has one wrong tag: what is shown then is counted.
    const tagged = random() < 0.5 ? damageTag(bytes, random) : null;
    const file = tagged ?? damageFile(bytes, random, kind === 'rtf');
    const path = join(folder, `${seed}-${number}.${kind}`);
    writeFileSync(path, file);
    process.send!({ number, path });
    const used = process.memoryUsage().rss;
    let failure: string | undefined;
    let share: number | undefined;
    try {
      if (tagged && !letters.has(sample)) letters.set(sample, travel(kind, bytes)?.letters ?? 0);
      const arrival = travel(kind, file);
      const whole = letters.get(sample);
      if (tagged && whole) {
        const shown = arrival?.letters ?? 0;
        share = Math.min(shown / whole, 1);
        if (arrival && shown < whole && arrival.losses.length === 0)
          failure = `.${kind}: loses ${whole - shown} of ${whole} letters without a word`;
      }
    } catch (error) {
      failure = error instanceof Error ? (error.stack ?? error.message) : String(error);
    }
    const { rss } = process.memoryUsage();
    if (rss > mostMemory && rss > used * 2) failure ??= `takes ${Math.round(rss / 1e6)} MB`;
    if (!failure) rmSync(path);
    process.send!({ number, path, failure, share, isDone: true });
    // What the script has to say comes between two files.
    await new Promise(setImmediate);
  }
});
