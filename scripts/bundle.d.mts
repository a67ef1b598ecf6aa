/** The path of the program, which the caller removes. */
export function bundle(entry: string): Promise<string>;
