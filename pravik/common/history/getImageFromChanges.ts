import { CollaborativeEditing } from '../base/globals.ts';

/** The local address of a picture that a co-author sent; null for every other one. */
export const getImageFromChanges = (imageId: string): string | null =>
  CollaborativeEditing?.getImageFromChanges?.(imageId) ?? null;
