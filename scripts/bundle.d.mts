/** The path of the program, which the caller removes. */
export function bundle(entry: string): Promise<string>;
/** The paths of programs that share files, in a folder which the caller removes. */
export function bundleTogether(
  entries: readonly string[],
  folder: string,
  output?: { codeSplitting?: boolean },
): Promise<string[]>;
