const values = new Map<string, unknown>();

/** Settings that last as long as the page. */
export const InternalSettings = {
  get<T = unknown>(key: string): T | undefined {
    return values.get(key) as T | undefined;
  },

  set(key: string, value: unknown): void {
    values.set(key, value);
  },
};
