/*
 * Keeps review changes in a collection whose model is ReviewChange, given as finished models or as
 * partial attribute records. Loading the module also registers the class in Common.Collections.
 */
import { Collection } from '../core/Collection.ts';
import { Common } from '../core/namespaces.ts';
import { ReviewChange, type ReviewChangeAttributes } from '../model/ReviewChange.ts';

declare module '../core/namespaces.ts' {
  interface CommonCollections {
    ReviewChanges: typeof ReviewChanges;
  }
}

export class ReviewChanges extends Collection<ReviewChangeAttributes, ReviewChange> {
  constructor(items: readonly (ReviewChange | Partial<ReviewChangeAttributes>)[] = []) {
    super(items, { model: ReviewChange });
  }
}

Common.Collections.ReviewChanges = ReviewChanges;
