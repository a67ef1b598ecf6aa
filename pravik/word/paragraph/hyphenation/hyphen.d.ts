declare module 'hyphen' {
  interface HyphenationOptions {
    async: false;
    hyphenChar: string;
    minWordLength: number;
  }
  /** Gives a text with a sign at every place where a word may be divided. Words are looked up once. */
  export default function createHyphenator(patterns: unknown, options: HyphenationOptions): (text: string) => string;
}

declare module 'hyphen/patterns/*.js' {
  const patterns: unknown;
  export default patterns;
}
