// What the editor and the functions of a workbook say to each other.

export type ScriptValue = number | string | boolean | null;

/** Runs a script that adds functions, or calls one of them. */
export type SandboxQuestion = { readonly id: number } & (
  | { readonly script: string }
  | { readonly name: string; readonly args: readonly unknown[] }
);

export interface SandboxAnswer {
  readonly id: number;
  /** The functions that a script has added, by their names in capital letters. */
  readonly added?: readonly { readonly name: string; readonly parameters: readonly string[] }[];
  readonly value?: unknown;
  readonly hasFailed?: boolean;
}
