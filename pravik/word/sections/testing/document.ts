/*
 * Gives the tests of sections a small document to work on. `TestDocument` parses a string into
 * `TestElement`s, some of which carry a `SectPr`, and offers them through the `SectionDocument`
 * methods. Requests for a new layout do no work but push a short word to `log`, so a test can
 * check which calls came and in what order.
 */
import type { ObjectWithId } from '../../../common/base/services.ts';
import type { DocumentPosition } from '../CompareDocumentPositions.ts';
import { DocumentSections } from '../DocumentSections.ts';
import { SectPr } from '../SectPr.ts';
import type { HeaderFooter, SectionDocument, SectionElement, SectionParagraph } from '../sectionServices.ts';

// A document of bare elements for the tests of sections: it notes what layout hears.

export class TestElement implements SectionParagraph {
  section: SectPr | null = null;

  constructor(
    readonly name: string,
    readonly document: TestDocument,
    readonly container: { elements: TestElement[] } = document,
  ) {}

  Get_Id(): string {
    return this.name;
  }
  Get_SectionPr(): SectPr | null {
    return this.section;
  }
  GetAllSectPrParagraphs(): SectionParagraph[] {
    return this.section ? [this] : [];
  }
  GetDocumentPositionFromObject(): DocumentPosition {
    const index = this.container.elements.indexOf(this);
    // An element taken out of its container has an empty position; otherwise the path has one
    // level.
    return index === -1 ? [] : [{ Class: this.container, Position: index }];
  }
  GetFirstParagraph(): object {
    return this;
  }
  Get_DocumentNext(): SectionElement | null {
    return this.document.elements[this.document.elements.indexOf(this) + 1] ?? null;
  }
  Refresh_RecalcData2(): void {
    this.document.log.push(this.name);
  }
}

export class TestDocument implements SectionDocument {
  readonly log: string[] = [];
  elements: TestElement[] = [];
  /**
   * Fields are set in order, so `elements` is still empty and `final` undefined while this
   * constructor runs.
   */
  readonly SectionsInfo = new DocumentSections(this);
  readonly final = new SectPr(this);
  isMirrored = false;
  isGutterAtTop = false;
  readonly RecalcInfo = { Set_NeedRecalculateFromStart: () => this.log.push('all') };

  /** Text names the elements; one with a bar ends a section: `document('a b| c')`. */
  constructor(names = 'a') {
    // For `a b| c` only b gets a `SectPr`, and the bar is dropped from its name, so `at('b')`
    // finds it.
    this.elements = names.split(' ').map((name) => {
      const element = new TestElement(name.replace('|', ''), this);
      if (name.endsWith('|')) element.section = new SectPr(this);
      return element;
    });
  }

  at(name: string): TestElement {
    // The name must belong to an element, without its bar; of equal names the first is found.
    return this.elements.find((element) => element.name === name)!;
  }

  Get_Id(): string {
    return 'document';
  }
  GetFinalSectPr(): SectPr {
    return this.final;
  }
  GetAllSectPrParagraphs(): SectionParagraph[] {
    return this.elements.flatMap((element) => element.GetAllSectPrParagraphs());
  }
  GetFirstParagraph(): object | null {
    return this.elements[0] ?? null;
  }
  isLeftHandPage(page: number): boolean {
    // Page 0 is a right-hand page, page 1 a left-hand one.
    return page % 2 === 1;
  }
  IsMirrorMargins(): boolean {
    return this.isMirrored;
  }
  IsGutterAtTop(): boolean {
    return this.isGutterAtTop;
  }
  Refresh_RecalcData2(): void {
    this.log.push('start');
  }
  On_SectionChange(section: SectPr): void {
    this.log.push(`section ${this.SectionsInfo.Find(section)}`);
  }
}

/** A header or footer that holds a form, and notes what it is asked. */
export function headerFooter(name: string, log: string[] = [], elements = 1, hasForm = false): HeaderFooter {
  return {
    Get_Id: () => name,
    Content: {
      GetElementsCount: () => elements,
      // The caller's list comes back as it is, so what was gathered from other headers stays in
      // it.
      GetAllParagraphs: (_options, into) => into,
      GetAllTables: (_options, into) => into,
      GetAllDrawingObjects: (into) => into,
      UpdateBookmarks() {},
      Document_Get_AllFontNames() {},
      CheckRunContent: (check) => check({ name }),
      // With `hasForm`, a plain search notes the name and finds the form; one marked as current
      // notes `name!` and gives null, as if no further form were left here.
      FindNextFillingForm(_isForward, isCurrent) {
        log.push(isCurrent ? `${name}!` : name);
        return hasForm && !isCurrent ? { name } : null;
      },
      RestartSpellCheck: () => void log.push(name),
      findText: (_engine, kind) => void log.push(`${name}:${kind}`),
    },
  } satisfies HeaderFooter & ObjectWithId;
}
