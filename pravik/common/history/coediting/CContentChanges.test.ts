/*
 * Checks that people who edit one list of boxes at once end up with equal content. Each author has
 * a root box and a history; an edit makes that history the global one and opens a new point before
 * it changes the root. Sending collects the points since the last sent one and loads copies of
 * their changes into the other authors' roots. One test does this at random with three authors,
 * the others check single overlaps.
 */
import { afterEach, expect, test } from 'vitest';
import { setHistory } from '../../base/globals.ts';
import type { CoEditing } from '../../base/services.ts';
import { CHistory } from '../CHistory.ts';
import { Box, BoxContent, openDocument } from '../testModel.ts';
import { contentchanges_Add, contentchanges_Remove } from './CContentChanges.ts';

afterEach(() => setHistory(null));

/**
 * Only these two methods exist here; the cast hides that calling another one would throw.
 */
const coEditing = {
  IsTrackingPositions: () => true,
  Add_NewDC() {},
} as unknown as CoEditing;

class Author {
  root = new Box();
  history = new CHistory();

  constructor() {
    this.history.CollaborativeEditing = coEditing;
    // With -1 the first send starts at point 0.
    this.history.Set_SavedIndex(-1);
  }

  edit(change: (root: Box) => void): void {
    setHistory(this.history);
    this.history.Create_NewPoint(0);
    change(this.root);
  }

  /** Sends the changes that are not sent yet to everybody else. */
  send(others: Author[]): void {
    setHistory(this.history);
    this.root.m_oContentChanges.Refresh();
    // With SavedIndex 2 and Index 5 these are points 3 to 5; undone points behind Index stay out.
    const unsent = this.history.Points.slice(this.history.SavedIndex! + 1, this.history.Index + 1);
    const changes = unsent.flatMap(({ Items }) => Items.map(({ Data }) => Data)).filter((d) => d instanceof BoxContent);
    this.root.m_oContentChanges.Clear();
    this.history.Set_SavedIndex(this.history.Index);
    for (const other of others) {
      other.history.ClearRedo();
      for (const change of changes) {
        // Class is set per receiver, so each needs an object of its own.
        const received = change.Copy();
        received.Class = other.root;
        received.Load();
      }
    }
  }

  get content(): string {
    return this.root.content.map(({ text }) => text).join('');
  }
}

function box(name: string): Box {
  const made = new Box();
  made.text = name;
  return made;
}

test('authors who change the same place at the same time end with the same content', () => {
  openDocument();
  let state = 4711;
  const random = (limit: number): number => {
    // A fixed seed makes each run the same. Products stay below 2^53 and so exact; the first state
    // is 227404681, about 0.106 of the modulus, so random(3) gives 0.
    state = (state * 48_271) % 2_147_483_647;
    return Math.floor((state / 2_147_483_647) * limit);
  };
  const authors = [new Author(), new Author(), new Author()];
  let count = 0;
  for (let round = 0; round < 400; round++) {
    for (const author of [...authors].sort(() => random(3) - 1)) {
      for (let edits = random(4); edits > 0; edits--) {
        author.edit((root) => {
          const { length } = root.content;
          if (length > 0 && random(2)) {
            const position = random(length);
            // Never reaches past the end: with length 5 and position 4 the count is 1 + random(1),
            // which is 1.
            root.remove(position, 1 + random(Math.min(length - position, 3)));
          } else {
            root.add(random(length + 1), ...Array.from({ length: 1 + random(3) }, () => box(`${count++} `)));
          }
        });
      }
      // Own changes can be taken back even after others have moved them.
      if (random(4) === 0 && author.history.Index > author.history.SavedIndex!) author.history.Undo();
      // Skipped about one time in three, so unsent changes pile up and overlap with received ones.
      if (random(3)) author.send(authors.filter((other) => other !== author));
    }
  }
  for (const author of authors) author.send(authors.filter((other) => other !== author));
  expect(authors[1]!.content).toBe(authors[0]!.content);
  expect(authors[2]!.content).toBe(authors[0]!.content);
  expect(count).toBeGreaterThan(500);
});

test('a received removal of two items, of which one is gone here, removes the other', () => {
  openDocument();
  const author = new Author();
  author.root.content = ['a', 'b', 'c', 'd'].map(box);
  // Taken before the edit, which removes b from the content.
  const [, b, c] = author.root.content;
  author.edit((root) => root.remove(1));
  new BoxContent(author.root, 1, [b!, c!], false).Load();
  expect(author.content).toBe('ad');
});

test('what arrives goes behind text that was typed at its place', () => {
  openDocument();
  const author = new Author();
  author.root.content = ['a', 'b'].map(box);
  author.edit((root) => root.add(1, box('x'), box('y')));
  // x and y stand at 1 and 2, so an arriving addition at 1 lands at 3.
  expect(author.root.m_oContentChanges.Check(contentchanges_Add, 1)).toBe(3);
  expect(author.root.m_oContentChanges.Check(contentchanges_Remove, 0)).toBe(0);
});
