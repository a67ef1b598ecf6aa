/*
 * Answers questions about features by name from the one configuration object that `init` stores;
 * before that call, or for a name it lacks, a feature counts as enabled and changeable and has no
 * first value.
 */
import { Common } from '../core/namespaces.ts';

declare module '../core/namespaces.ts' {
  interface CommonUI {
    FeaturesManager: typeof FeaturesManager;
  }
}

/** A feature's first value, and whether the person may change it. */
interface FeatureRecord {
  mode?: unknown;
  change?: boolean;
}

let features: Readonly<Record<string, unknown>> | undefined;

/**
 * Own keys alone count, so a name such as "toString" finds no inherited method.
 */
const entryOf = (name: string): unknown => (features && Object.hasOwn(features, name) ? features[name] : undefined);
const isRecord = (entry: unknown): entry is FeatureRecord => typeof entry === 'object' && entry !== null;

/** What the embedder decided about features, such as "spellcheck". */
export const FeaturesManager = {
  init(config: Readonly<Record<string, unknown>> | undefined): void {
    features = config;
  },

  canChange(name: string): boolean {
    const entry = entryOf(name);
    return !isRecord(entry) || entry.change !== false;
  },

  getInitValue(name: string): unknown {
    const entry = entryOf(name);
    return isRecord(entry) ? entry.mode : entry;
  },

  // A record is never `false`, so `{ mode: false }` still counts as enabled.
  isFeatureEnabled: (name: string): boolean => entryOf(name) !== false,
};

Common.UI.FeaturesManager = FeaturesManager;
