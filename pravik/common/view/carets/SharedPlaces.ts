/** Where people are in a document that several have open, in a form of the editor's own. */
export interface SharedPlaces {
  /** Where this person is; null while he is nowhere that others could know. */
  own(): string | null;
  /** This person goes on at a place where he was in another editor of the same document. */
  goOnAt(place: string): void;
  /** Somebody else has moved there; null when he is gone. */
  show(member: string, place: string | null): void;
  /** Scrolls to where somebody is. */
  goTo(member: string): void;
}
