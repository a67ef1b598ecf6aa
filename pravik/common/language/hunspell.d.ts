declare module 'hunspell-asm/dist/cjs/lib/browser/hunspell.js' {
  /** The compiled program. It has a method `then` that never ends: nobody may wait for it, or give it to who waits. */
  export interface HunspellModule {
    readonly FS: { writeFile(path: string, bytes: Uint8Array): void; unlink(path: string): void };
    cwrap(
      name: string,
      result: 'number' | null,
      kinds: readonly ('number' | 'string')[],
    ): (...values: (number | string)[]) => number;
    getValue(pointer: number, kind: '*'): number;
    UTF8ToString(pointer: number): string;
    _malloc(size: number): number;
    _free(pointer: number): void;
  }
  export default function createModule(options: { onRuntimeInitialized(): void }): HunspellModule;
}
