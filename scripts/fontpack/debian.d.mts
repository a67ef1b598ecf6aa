/**
 * Types for taking files from Debian packages into a folder.
 */
export function ownState(folder: string): string[];
export function unpackDebianPackages(names: readonly string[], folder: string): void;
