import { Types } from '#pravik/common/xml/package/partTypes.ts';
import type { TargetLinks } from '../binary/state.ts';
import { type XmlElement, xml } from '../xml/XmlElement.ts';

export interface NewComment {
  author: string;
  initials: string | undefined;
  /** By the clock of its author. */
  time: string | undefined;
  /** In 576ths of an inch. */
  x: number;
  y: number;
  text: string;
}

/** Gives the slides of a new presentation their comments, and these their authors. */
export class NewComments {
  private readonly authors = new Map<string, XmlElement>();

  /** Gives a comment its number among those of its author. */
  private sign({ author: name, initials }: NewComment): { authorId: string; idx: number } {
    let author = this.authors.get(name);
    if (!author) {
      // 0 would be nobody to whom a comment answers.
      const id = this.authors.size + 1;
      const short = initials || name.replace(/(\p{L})\p{L}*\s*/gu, '$1');
      author = xml('p:cmAuthor', { id, name, initials: short, lastIdx: 0, clrIdx: id - 1 });
      this.authors.set(name, author);
    }
    const idx = Number(author.get('lastIdx')) + 1;
    author.set('lastIdx', idx);
    return { authorId: author.get('id')!, idx };
  }

  add(slide: TargetLinks, comments: readonly NewComment[]): void {
    if (comments.length === 0) return;
    const written = comments.map((comment) =>
      xml(
        'p:cm',
        { ...this.sign(comment), dt: comment.time },
        xml('p:pos', { x: comment.x, y: comment.y }),
        xml('p:text', {}, comment.text),
      ),
    );
    slide.add(Types.slideComments, () => xml('p:cmLst', {}, written));
  }

  finish(presentation: TargetLinks): void {
    const { authors } = this;
    if (authors.size > 0) presentation.add(Types.commentAuthors, () => xml('p:cmAuthorLst', {}, [...authors.values()]));
  }
}
