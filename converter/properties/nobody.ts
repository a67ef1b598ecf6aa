import type { XmlElement } from '../xml/XmlElement.ts';

// Files can ask that saving leaves the names of people out. Comments and tracked changes stay, by nobody in particular.

/** What all programs write in the place of a name. */
export const nobody = 'Author';

/** Takes the person out of a comment or a tracked change. */
export function leaveOutAuthor(change: XmlElement): void {
  change.set('w:author', nobody);
  if (change.get('w:initials')) change.set('w:initials', nobody[0]!);
  change.remove('w15:userId', 'userId', 'providerId');
}

const naming = new Set(['dc:creator', 'cp:lastModifiedBy', 'ep:Manager', 'ep:Company']);
const namingProperty = /^_AuthorEmail/;

/** Takes the people out of what a file says about itself. */
export function leaveOutPeople(about: XmlElement): void {
  about.children = about.children.filter(
    (child) => !naming.has(child.name) && !namingProperty.test(child.get('name') ?? ''),
  );
}
