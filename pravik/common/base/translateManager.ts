/** Turns fixed texts into the language of the interface. Their keys are the English texts. */
export class CTranslateManager {
  private texts: Readonly<Record<string, string>> = {};

  init(texts: Readonly<Record<string, string>>): void {
    this.texts = texts;
  }

  getValue(key: string): string {
    return Object.hasOwn(this.texts, key) ? this.texts[key]! : key;
  }
}

export const translateManager = new CTranslateManager();
