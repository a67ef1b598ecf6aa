/**
 * Types for fetching a release whose files must match a checksum.
 */
export interface Release {
  name: string;
  version: string;
  addresses: readonly string[];
  pattern: RegExp;
  root?: string;
  checksum: string;
}
export function fetchRelease(release: Release, folder: string): Promise<void>;
