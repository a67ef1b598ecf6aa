/*
 * Looks up typed words in lists of abbreviations, one per language number, that start from
 * built-in defaults and can be replaced, extended or cut down. Queries and edits both reach a list
 * through wordsOf, which fills it on first use. Adding and removing read the whole list and hand
 * the new one to put_Exceptions, which groups it again. Lookups work because stored words have the
 * form that wordOf gives: lower case, without the closing period.
 */
import { g_aCultureInfos } from '../numbers/cultureTable.ts';

/** Shortened words that end with a period in the middle of a sentence. */
const usual: Readonly<Record<string, string>> = {
  de: 'abb abs abschn abt al allg amtl anh anl anm apr art aufl aug az bd bearb begr beil bekl bes betr bl bsp bspw buchst bzgl bzw ca dat dent ders dez dipl dr ebd ebda einschl entspr erg etc ev evtl exkl fa fam feb ff fr frhr geb gebr gem ges gesch gest gez ggf hr hrsg hs i ing inh inkl insb insbes inv jan jh jhd jhdt jul jun jur kap kath kfm kl kr kto lfd lit lt luth mär max med min mind mio mrd mtl mwst nachf nat nov nr okt phil prof rd rdnr rer rn s sel sep sept sog st std stellv str taf tel tgl u ugs urk urspr usf usw v verf verh verst verw verz vgl vorm wg wwe z ziff zit zz zzgl zzt',
  el: 'αγ αναχ απρ αρ αριθ άτ ατ αυγ αφ βλ γεν γρ δεκ δηλ δις διεύθ δρ εκ εκατ επ ετ ευρ εφ ημ ημερ ιαν ιουλ ιουν κ κα κας κεφ κιν κκ κλπ κος κτλ κυβ λ λεπ λεωφ λογ μ μαρ μαΐ μετ μτφρ νοε νομ ξεν οδ οκτ παρ παράγρ πβ πλ πρ πρβλ πρωτ πτ σ σελ σεπ σημ στ σχ τ ταχ τετρ τηλ τμ τρ υπ υποσ φ φεβ χιλ χλμ χρ ώρ',
  en: 'acct aff al approx appt apr apt assn assoc attn atty aug ave avg bap bldg blvd bur ca capt cert cf cir cit cl co col compl corp ct dec decl dept dist div dr ed eds eg encl esq est etc ex exh ext feb fig figs fol ft gen govt hon hwy ibid id ie inc incl inv jan jr lb lbs lt ltd max min misc mr mrs ms mt n no nos nov oct op oz p para pkwy pl pp prof qt rd ref rev sec sept seq sgt sq sr st stat ste supp tel univ v viz vol vols vs yd yds yr yrs',
  es: 'al aprox art av cap dr dra ej etc fig gral inv núm ob pág prof sr sra srta tel ud uds vol',
  fr: 'adj al apr art av bd cf chap coll dr env etc ex fig fol hab inv mm no par prof réf tél vol',
  it: 'al art avv cap cfr dott ecc es fig ing inv num pag pagg prof sig tel vol',
  nl: 'afb art bijv blz ca dhr dr enz evt excl geb incl ing inv max mevr min mr nl nr overl prof resp st tel vgl',
  pl: 'al art dr godz im inż itd itp mgr np nr ok os pl płk prof str św tel tj tys tzn tzw ul ur wg zm zob',
  pt: 'al aprox art av cap dr dra etc ex fig inv núm pág prof séc sr sra tel vol',
  ru: 'г гг гл д др им кв корп л млн млрд напр обл пр проф р рис руб с см ср ст стр т тел тыс ул ч шт экз',
  sv: 'al apr art aug avd bl ca dec dr dvs enl etc ev ex exkl feb fig forts inkl jan jfr kap kl max min nov nr okt osv prof resp sept sid st tab tel uppl urspr vol',
  tr: 'alb apt av bkz bl böl bulv cad cd çev doç dr ecz fak hz ing kg ltd mah md müd müh no nr öğr ör örn ort prof san sf sk sn sok şb şti tel tic uzm vb vd vs yay yrd yy',
};

/** The first code point of words, and these words in their order. */
export type ExceptionWords = ReadonlyMap<number, readonly string[]>;

/** Words after which a period ends no sentence, by language. */
export class CFirstLetterExceptions {
  /** The length of the longest word that was seen. */
  MaxLen = 0;
  /**
   * Keyed by the full language number, so two cultures of one language start with the same
   * defaults but are edited apart.
   */
  private readonly words = new Map<number, ExceptionWords>();

  /**
   * Groups words by first code point and takes them as they come, so callers bring them in the
   * form of wordOf. Empty words are skipped, and null gives an empty map. MaxLen only grows here:
   * removing a word later doesn't lower it.
   */
  ToExceptionArray(words?: readonly string[] | null): ExceptionWords {
    const result = new Map<number, string[]>();
    for (const word of words ?? []) {
      const first = word.codePointAt(0);
      if (first === undefined) continue;
      this.MaxLen = Math.max(this.MaxLen, word.length);
      const group = result.get(first);
      if (group) group.push(word);
      else result.set(first, [word]);
    }
    return result;
  }

  /** A word as it is known here: without its period, and whatever its capitals. */
  wordOf(typed: string): string {
    // Trimming comes first, so that the period is really at the end: " Etc. " becomes "etc". Just
    // one period goes, and inner ones stay: "e.g." becomes "e.g".
    return typed.trim().toLowerCase().replace(/\.$/, '');
  }

  get_DefaultExceptions(language: number): string[] {
    // Only the part before the hyphen counts: a culture named "de-AT" gets the words of "de". An
    // unknown number gives an empty name, and with it no words.
    const [name = ''] = (g_aCultureInfos[language]?.Name ?? '').split('-');
    return usual[name]?.split(' ') ?? [];
  }

  get_Exceptions(language: number): string[] {
    // The order is that of the groups: "ab", "ba", "ac" come back as "ab", "ac", "ba".
    return [...this.wordsOf(language).values()].flat();
  }

  put_Exceptions(words: readonly string[], language: number): void {
    // wordOf is passed without its object, which works only as long as it doesn't use "this".
    this.words.set(language, this.ToExceptionArray(words.map(this.wordOf)));
  }

  add_Exception(word: string, language: number): void {
    // The check keeps a known word from being stored twice. An empty word passes it, but is
    // dropped when the list is grouped.
    if (!this.isException(word, language)) this.put_Exceptions([...this.get_Exceptions(language), word], language);
  }

  remove_Exception(word: string, language: number): void {
    const removed = this.wordOf(word);
    // Storing what remains also works for defaults, since get_Exceptions has loaded them by then.
    this.put_Exceptions(
      this.get_Exceptions(language).filter((other) => other !== removed),
      language,
    );
  }

  isException(word: string, language: number): boolean {
    // An empty text has no code point; -1 stands in, which is no group's key, so the answer is
    // false.
    const text = this.wordOf(word);
    return (
      this.wordsOf(language)
        .get(text.codePointAt(0) ?? -1)
        ?.includes(text) ?? false
    );
  }

  private wordsOf(language: number): ExceptionWords {
    let words = this.words.get(language);
    // Only a language without an entry gets the defaults. An emptied list is still a map, so
    // removed words don't come back.
    if (!words) {
      words = this.ToExceptionArray(this.get_DefaultExceptions(language));
      this.words.set(language, words);
    }
    return words;
  }
}
