import type { RE2JS } from 're2js';

// The patterns of forms come from the files of strangers. They are matched in a time that grows no faster than the text,
// by an engine that is loaded when a form needs one.

type Engine = typeof RE2JS;

let engine: Engine | null = null;
let loading: Promise<void> | null = null;
const compiled = new Map<string, RE2JS | null>();

/** Steps that one check may take: a large pattern over a long text is left unchecked. */
const patience = 2e7;

export function loadPatterns(): Promise<void> {
  loading ??= import('re2js').then(
    (module) => {
      engine = module.RE2JS;
    },
    () => {
      // The next form tries again.
      loading = null;
    },
  );
  return loading;
}

/** Whether texts can be checked already. */
export const arePatternsReady = (): boolean => engine !== null;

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
