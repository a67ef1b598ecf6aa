// The change records that the namespace KweDFH offers beside their numbers.

export { CChangesBase, createChange } from './changes/CChangesBase.ts';
export { CChangesBaseProperty, propertyChange } from './changes/CChangesBaseProperty.ts';
export { CChangesContentBase } from './changes/CChangesContentBase.ts';
export { CChangesTableIdAdd, CChangesTableIdDescription } from './changes/CChangesTableId.ts';
export * from './changes/drawings/contentChanges.ts';
export * from './changes/drawings/propertyChanges.ts';
export * from './changes/drawings/sparklineChanges.ts';
export * from './changes/drawings/valueInParts.ts';
