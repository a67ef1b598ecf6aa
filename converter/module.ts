import type { ConverterFileSystem } from './FileSystem.ts';

/** Brings the next bytes of an input that is still being made, null at its end. It throws `InputStopped` where there is none. */
export type MoreInput = () => Promise<Uint8Array | null>;

/** Nobody makes the rest of an input. */
export class InputStopped extends Error {}

/** The converter: a program with a file system of its own, driven by a parameters file. */
export interface ConverterModule {
  FS: ConverterFileSystem;
  /** Runs the conversion that the parameters file describes and answers with an exit code. */
  main1(paramsPath: string, more?: MoreInput): number | Promise<number>;
  /** What the last conversion could not take over, because it is damaged or too much: a plain sentence for each. */
  readonly losses: readonly string[];
}

export interface ConverterOptions {
  /** Takes the lines that the converter prints while it runs. */
  print(line: string): void;
}

/** How a conversion ended. Callers tell a person why a file does not open by this code. */
export const ExitCode = {
  success: 0,
  /** The converter met something that it was not made for. */
  failed: 1,
  /** The parameters file cannot be read or lacks something. */
  badParameters: 2,
  /** The input file is not there. */
  noInput: 3,
  /** Nobody converts between these two formats. */
  unknownFormat: 4,
  /** The input is no whole file of its format. */
  damagedInput: 5,
  /** The input is locked by a password. */
  encryptedInput: 6,
  /** The input is of a program so old that nothing here reads its files. */
  oldInput: 7,
} as const;

/** The network does not bring what a format needs, or the server has another build by now. */
export class FormatNotLoaded extends Error {}
