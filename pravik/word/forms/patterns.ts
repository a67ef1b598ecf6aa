import type { RE2JS } from 're2js';
import { loadPatiently, loadUntilThere } from '../../common/base/connection.ts';

// The patterns of forms come from the files of strangers. They are matched in a time that grows no faster than the text,
// by an engine that is loaded when a form needs one.

type Engine = typeof RE2JS;

let engine: Engine | null = null;
let loading: Promise<void> | null = null;
const compiled = new Map<string, RE2JS | null>();

/** Steps that one check may take: a large pattern over a long text is left unchecked. */
const patience = 2e7;

async function bringEngine(): Promise<Engine> {
  engine = (await import('re2js')).RE2JS;
  return engine;
}

/** Ends when texts can be checked, however often what does that has to be loaded. */
export function loadPatterns(): Promise<void> {
  loading ??= loadUntilThere(bringEngine, () => undefined).then(() => undefined);
  return loading;
}

/** Whether texts can be checked already. */
export const arePatternsReady = (): boolean => engine !== null;

/** Milliseconds for which somebody waits until his answers can be checked. */
const checkMs = 10_000;

/** The same for who waits for it: answers whether it is there in time. */
export async function waitForPatterns(): Promise<boolean> {
  const isOver = new AbortController();
  const tries = loadPatiently(
    bringEngine,
    () => true,
    () => undefined,
    isOver.signal,
  );
  const late = new Promise((resolve) => setTimeout(resolve, checkMs));
  await Promise.race([tries, late]).catch((error: unknown) => console.warn('Forms can’t be checked:', error));
  isOver.abort();
  return arePatternsReady();
}

function compile(pattern: string, { compile: make }: Engine): RE2JS | null {
  try {
    return make(pattern);
  } catch {
    return null;
  }
}

/** Whether a pattern takes all of a text. One that cannot be read or is not ready takes any. */
export function matchesPattern(pattern: string, text: string): boolean {
  if (!engine) {
    void loadPatterns();
    return true;
  }
  let own = compiled.get(pattern);
  if (own === undefined) {
    own = compile(pattern, engine);
    compiled.set(pattern, own);
  }
  return !own || own.programSize() * text.length > patience || own.matches(text);
}
