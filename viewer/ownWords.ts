// What the page says stands in English beside the code that says it; hosts and logs get it so. People who read the
// editor in another language read this page in it, too.

/** By the English text. "{}" is what differs: it keeps its place, and is itself put into the language where it can be. */
const russian: Readonly<Record<string, string>> = {
  'Reading the file…': 'Чтение файла…',
  'Converting the document…': 'Преобразование документа…',
  'Opening the editor…': 'Открытие редактора…',
  'Opening the document': 'Открытие документа',
  'The PDF is being made…': 'Создание PDF…',
  'The file is being made…': 'Создание файла…',
  'Choose or drop a .docx / .xlsx / .pptx file': 'Выберите или перетащите файл .docx / .xlsx / .pptx',
  Cancel: 'Отмена',
  Close: 'Закрыть',
  Discard: 'Отбросить',
  Open: 'Открыть',
  Password: 'Пароль',
  'The password again': 'Пароль ещё раз',
  'Show what is typed': 'Показать введённое',
  'Type a password.': 'Введите пароль.',
  'The two passwords differ.': 'Пароли не совпадают.',
  'The password is wrong.': 'Неверный пароль.',
  'This file opens with its password.': 'Этот файл открывается по паролю.',
  'Whoever has its password may change this file. Without it, you can read the file.':
    'Изменять этот файл может тот, кто знает пароль. Без пароля файл можно читать.',
  'Only read': 'Только читать',
  Change: 'Изменять',
  'Change the password': 'Сменить пароль',
  'Encrypt the document': 'Зашифровать документ',
  'Set the password': 'Задать пароль',
  'From the next saving on, the file opens with this password alone. Nobody can recover it.':
    'После следующего сохранения файл откроется только с этим паролем. Восстановить его никто не сможет.',
  'The editor could not be loaded.': 'Не удалось загрузить редактор.',
  'The editor has ended. Please open the document again.': 'Редактор завершил работу. Откройте документ ещё раз.',
  'What was changed last in this document had not been saved. It is still on this device.':
    'Последние изменения этого документа не были сохранены. Они ещё есть на этом устройстве.',
  'Get it back': 'Вернуть их',
  'Others did not get what you wrote last here: “{}”': 'Другие не получили то, что вы написали здесь последним: «{}»',
  'Others did not get what you did last here.': 'Другие не получили то, что вы сделали здесь последним.',
  'What you did last here without a connection is still on this device, under another password of this document.':
    'То, что вы сделали здесь последним без связи, ещё есть на этом устройстве под другим паролем этого документа.',
  'What was changed last in this document is still on this device, under another password.':
    'Последние изменения этого документа ещё есть на этом устройстве под другим паролем.',
  'What you did last in this document was kept on this device, but is damaged there and cannot be read any more.':
    'Ваши последние изменения этого документа хранились на этом устройстве, но повреждены, и прочитать их уже нельзя.',
  'Not now': 'Не сейчас',
  'Write my words here': 'Вставить мои слова сюда',
  'This device has no room left to keep what you do until it is saved. Please save it often.':
    'На этом устройстве нет места, чтобы хранить изменения до сохранения. Сохраняйте документ чаще.',
  'What you do is not kept on this device until it is saved. Please save it often.':
    'Изменения не хранятся на этом устройстве, пока документ не сохранён. Сохраняйте его чаще.',
  'Somebody else is changing this file now. It can only be read.':
    'Этот файл сейчас меняет кто-то другой. Его можно только читать.',
  'Somebody else is changing this file now. It can only be read. ({})':
    'Этот файл сейчас меняет кто-то другой. Его можно только читать. ({})',
  'Somebody else has changed this file meanwhile. Download a copy of yours, then open the file again.':
    'Тем временем кто-то другой изменил этот файл. Скачайте копию своего, затем откройте файл ещё раз.',
  'Somebody else has changed these cells at the same time. Yours have stayed; what was written there otherwise stands in brackets: {}':
    'Кто-то другой в это же время изменил эти ячейки. Ваши значения остались; то, что записано там иначе, стоит в скобках: {}',
  'This file can only be read: {}': 'Этот файл можно только читать: {}',
  'The file could not be renamed: {}': 'Не удалось переименовать файл: {}',
  'The converter could not be loaded.': 'Не удалось загрузить преобразователь файлов.',
  'You are offline, and the editor is not on this device yet. Please try again with a connection.':
    'Нет подключения, а редактора на этом устройстве ещё нет. Повторите попытку, когда появится сеть.',
  'You are offline, and what makes a PDF is not on this device yet. Please try again with a connection.':
    'Нет подключения, а того, что создаёт PDF, на этом устройстве ещё нет. Повторите попытку, когда появится сеть.',
  'There is no connection. The document opens as soon as there is one.':
    'Нет подключения. Документ откроется, как только оно появится.',
  'The document could not be opened.': 'Не удалось открыть документ.',
  'The file could not be opened.': 'Не удалось открыть файл.',
  'The file is empty.': 'Файл пуст.',
  'what was damaged or changed after the file had been encrypted':
    'то, что было повреждено или изменено после шифрования',
  'The file could not be read: the conversion got stuck.': 'Не удалось прочитать файл: преобразование зависло.',
  'There was no answer that the file was kept.': 'Нет ответа о том, что файл сохранён.',
  'This file is no text document.': 'Этот файл не является текстовым документом.',
  'This file is no workbook.': 'Этот файл не является книгой.',
  'The file is damaged: {}': 'Файл повреждён: {}',
  'The file is damaged and cannot be opened.': 'Файл повреждён, открыть его нельзя.',
  'Please try again with a better connection.': 'Повторите попытку, когда связь станет лучше.',
  'Please try another copy of it.': 'Попробуйте другую копию файла.',
  'Please unpack it first, and open the documents in it.': 'Сначала распакуйте его и откройте документы из него.',
  'Please open it in another app, or ask for a .docx, .xlsx, .pptx or .pdf file.':
    'Откройте его в другом приложении или попросите прислать .docx, .xlsx, .pptx или .pdf.',
  'This file only says who has the document open. The name of the document itself has no "~$".':
    'В этом файле лишь записано, кто открыл документ. В имени самого документа нет «~$».',
  'The file is protected by a password.': 'Файл защищён паролем.',
  'The file is protected in a way that this version does not know.':
    'Файл защищён способом, который этой версии неизвестен.',
  'This file was written by a very old program. This version cannot open such files.':
    'Этот файл записан очень старой программой. Такие файлы эта версия не открывает.',
  'This file is no office document.': 'Этот файл не является офисным документом.',
  'This file holds no text.': 'В этом файле нет текста.',
  'This version cannot open {} files.': 'Эта версия не открывает файлы {}.',
  'This file is not what its name says, but {}. This version cannot open such files.':
    'Файл назван не тем, что он есть: это {}. Такие файлы эта версия не открывает.',
  'No PDF could be made of the document.': 'Не удалось создать PDF из документа.',
  'No file could be made of the document.': 'Не удалось создать файл из документа.',
  'This device has closed the pictures of this document while you were away. Please open it again: what you have changed is kept on this device and will be offered to you.':
    'Пока вас не было, устройство закрыло изображения этого документа. Откройте его ещё раз: ваши изменения сохранены на этом устройстве и будут предложены.',
  'No copy could be made of the document.': 'Не удалось создать копию документа.',
  'The document could not be sent.': 'Не удалось отправить документ.',
  'The data of the chart could not be opened: {}': 'Не удалось открыть данные диаграммы: {}',
  'The workbook in the document could not be opened: {}': 'Не удалось открыть книгу в документе: {}',
  'Keep the original file': 'Сохранить исходный файл',
  'Parts of this file are damaged and missing: {}': 'Части этого файла повреждены и отсутствуют: {}',
  'The saved file lacks what was damaged: {}': 'В сохранённом файле нет того, что было повреждено: {}',
  'This file is not shown in full: {}': 'Файл показан не полностью: {}',
  'The saved file lacks parts of the original: {}': 'В сохранённом файле нет частей исходного: {}',
  'its macros are left out': 'макросы пропущены',
  'all but its main text is left out': 'пропущено всё, кроме основного текста',
  'some formulas and conditions are left out': 'некоторые формулы и условия пропущены',
  'the end of the file is missing or damaged': 'конец файла отсутствует или повреждён',
  '; and {} more': '; и ещё {}',
  'a picture is damaged': 'рисунок повреждён',
  'a picture is lost': 'рисунок утрачен',
  'a part of the workbook is damaged and left out': 'часть книги повреждена и пропущена',
  'a part of the text is lost': 'часть текста утрачена',
  'a part of the formatting is lost': 'часть оформления утрачена',
  'the text is too long: its end is left out': 'текст слишком длинный: его конец пропущен',
  'blanks that no page shows are left out': 'пробелы, которых не видно ни на одной странице, пропущены',
  'the building blocks are damaged and left out': 'экспресс-блоки повреждены и пропущены',
  'the page settings of a file within the text are left out': 'параметры страниц вложенного в текст файла пропущены',
  'notes and comments of a file within a header or a note are left out':
    'сноски и примечания файла, вложенного в колонтитул или сноску, пропущены',
  'a table has too many rows and cells': 'в таблице слишком много строк и ячеек',
  'a film or a sound is kept as a picture alone': 'от фильма или звука остался только рисунок',
  'the names of cells are lost: {}': 'утрачены имена ячеек: {}',
  'names of cells and print areas are lost, if there were any': 'имена ячеек и области печати, если они были, утрачены',
  'the list of slides is damaged: some of their texts are lost': 'список слайдов повреждён: часть их текстов утрачена',
  'Only the first 1,048,576 rows are shown: a sheet has no more.':
    'Показаны только первые 1 048 576 строк: больше на листе нет.',
  'Only the first 16,384 columns are shown: a sheet has no more.':
    'Показаны только первые 16 384 столбца: больше на листе нет.',
  'Texts of more than 32,767 letters are cut off.': 'Тексты длиннее 32 767 знаков обрезаны.',
  '{} slides are lost': 'утрачено слайдов: {}',
  '{} slide masters are lost': 'утрачено образцов слайдов: {}',
  '{} slide layouts are lost': 'утрачено макетов слайдов: {}',
  '{} is lost': 'утрачено: {}',
  '{} are lost': 'утрачено: {}',
  '{} ends early': 'прочитано не до конца: {}',
  '{} end early': 'прочитано не до конца: {}',
  '{} is damaged': 'повреждено: {}',
  '{} is damaged and left out': 'повреждено и пропущено: {}',
  '{} are damaged': 'повреждено: {}',
  '{} are damaged and left out': 'повреждено и пропущено: {}',
  '{} is nested too deeply': 'слишком глубоко вложено: {}',
  'a picture': 'рисунок',
  'the picture {} is missing': 'нет рисунка {}',
  'an embedded object': 'внедрённый объект',
  'the list of what belongs together': 'список связей между частями',
  'the list of parts': 'список частей',
  'a header': 'верхний колонтитул',
  'a footer': 'нижний колонтитул',
  'the notes': 'сноски',
  'the comments': 'комментарии',
  'the styles': 'стили',
  'the lists': 'списки',
  'the settings': 'параметры',
  'the theme': 'тема',
  'the texts of the cells': 'тексты ячеек',
  'a chart': 'диаграмма',
  'a drawing': 'графический объект',
  'a drawing in three dimensions': 'объёмный графический объект',
  'the address of a link': 'адрес ссылки',
  'a slide': 'слайд',
  'the notes of a slide': 'заметки к слайду',
  'a slide master': 'образец слайдов',
  'a slide layout': 'макет слайда',
  'a sheet': 'лист',
  'the sheet "{}"': 'лист «{}»',
  'the text': 'текст',
  'the list of sheets': 'список листов',
  'the list of slides': 'список слайдов',
  'the settings of a table': 'параметры таблицы',
  'the settings of a pivot table': 'параметры сводной таблицы',
  'a footnote': 'сноска',
  'an endnote': 'концевая сноска',
  'a comment': 'комментарий',
  'the numbers of some paragraphs': 'номера некоторых абзацев',
  'the look of some cells': 'оформление некоторых ячеек',
  'the presentation': 'презентация',
  'the workbook': 'книга',
  'the part {}': 'часть {}',
  'The PDF differs from the document: {}': 'PDF отличается от документа: {}',
  'the font {} did not come: its text is in another one': 'шрифт {} не загрузился: текст набран другим шрифтом',
  'the font {} may not be put into a PDF: its text is in another one':
    'шрифт {} нельзя встраивать в PDF: текст набран другим шрифтом',
  '{} could not be saved.': 'Не удалось сохранить {}.',
  '{} could not be saved yet. What you have changed is kept on this device and will be offered to you when you open it again.':
    'Пока не удалось сохранить {}. Ваши изменения хранятся на этом устройстве и будут предложены вам, когда вы снова откроете документ.',
  'Download a copy': 'Скачать копию',
  '{} is ready.': 'Файл {} готов.',
  Share: 'Поделиться',
  'Some letters of this document are missing: their font is not on this device yet. They come as soon as the connection allows.':
    'Некоторых букв документа не видно: их шрифта ещё нет на этом устройстве. Они появятся, как только позволит сеть.',
  'Load pictures': 'Загрузить рисунки',
  'Some linked pictures could not be loaded.': 'Некоторые связанные рисунки не удалось загрузить.',
  'This document links to pictures on other servers. Loading them tells these servers that you read it.':
    'Документ ссылается на рисунки на других серверах. При их загрузке эти серверы узнают, что вы его читаете.',
  'This document was signed, and has not changed since. Nobody here knows who issued the certificate. Saving changes removes the signatures.':
    'Документ подписан и с тех пор не изменён. Кем выдан сертификат, здесь не проверяется. При сохранении изменений подписи удаляются.',
  'This document was signed by {}, and has not changed since. Nobody here knows who issued the certificate. Saving changes removes the signatures.':
    'Документ подписан: {}. С тех пор он не изменён. Кем выдан сертификат, здесь не проверяется. При сохранении изменений подписи удаляются.',
  'This document was signed, but that does not hold: it has changed since, or the certificate did not hold then.':
    'Документ был подписан, но подпись недействительна: с тех пор он изменён, или сертификат тогда не действовал.',
  'This document was signed by {}, but that does not hold: it has changed since, or the certificate did not hold then.':
    'Документ был подписан: {}. Подпись недействительна: с тех пор он изменён, или сертификат тогда не действовал.',
  'This document was signed. This was not checked. Saving changes removes the signatures.':
    'Документ подписан. Подпись не проверялась. При сохранении изменений подписи удаляются.',
  'This document was signed by {}. This was not checked. Saving changes removes the signatures.':
    'Документ подписан: {}. Подпись не проверялась. При сохранении изменений подписи удаляются.',
  'This document was signed by {}, and has not changed since. Nobody here knows who issued the certificate.':
    'Документ подписан: {}. С тех пор он не изменён. Кем выдан сертификат, здесь не проверяется.',
  'This document was signed by {}. This was not checked.': 'Документ подписан: {}. Подпись не проверялась.',
  'This document was signed by {}. What was signed is in it as it was, but more was added since, or put in its place.':
    'Документ подписан: {}. Подписанное в нём сохранилось, но с тех пор к нему что-то добавлено или чем-то заменено.',
  somebody: 'неизвестно кем',
  'Saving changes ends the signatures.': 'После сохранения изменений подписи перестанут действовать.',
  'What you fill in is saved behind that: the signatures go on to hold. Other changes end them.':
    'Заполненное сохраняется после этого: подписи остаются в силе. После других изменений они перестанут действовать.',
  'What you add is saved behind that: the signatures go on to hold, until something of it is taken away or blacked out.':
    'Добавленное сохраняется после этого: подписи остаются в силе, пока ничего из подписанного не удалено и не закрашено.',
  'The owner of this file lets others fill it in, and change nothing else.':
    'Владелец файла разрешает другим только заполнять его.',
  'The owner of this file lets others only read it.': 'Владелец файла разрешает другим только читать его.',
  'Only the owner of this file can change its passwords.': 'Сменить пароли файла может только его владелец.',
  'I am the owner': 'Я владелец',
  "With the owner's password, you can change this file.": 'С паролем владельца вы сможете изменять этот файл.',
  'Your certificate opens with its password. It stays in this page until that is closed.':
    'Сертификат открывается по паролю. Он остаётся на этой странице, пока она не закрыта.',
  'A document that several people work in cannot be signed.':
    'Документ, над которым работают несколько человек, нельзя подписать.',
  'This certificate does not hold today.': 'Этот сертификат сегодня недействителен.',
  'The file holds no certificate with its key.': 'В файле нет сертификата с ключом.',
  'This document had come to differ from what others see. It now shows what all have. What you did before can no longer be undone.':
    'Этот документ стал отличаться от того, что видят другие. Теперь он такой же, как у всех. Сделанное ранее больше нельзя отменить.',
  'This document was changed with another version of the editor. Here it can only be read, without those changes.':
    'Документ изменён в другой версии редактора. Здесь его можно только читать, без этих изменений.',
  'Several people can read a PDF file together, but not change it.': 'Файл PDF можно читать вместе, но не изменять.',
};

/**
 * The keys are two small letters, just as spokenLanguage() cuts them: a key like "rus" would never
 * be found. English has no table, since its texts are the keys of the others. The type asks for no
 * particular texts, so the compiler accepts a table with gaps, and a text that it lacks appears in
 * English among translated ones. Whoever rewords an English text where it is said has to change
 * its key here as well, or the translation is no longer found.
 */
const languages: Readonly<Record<string, typeof russian>> = { ru: russian };

/** The person's language: the one that the page's address asks for, else the browser's. */
export function ownLanguage(): string {
  // The address is read at each call, and nothing of it is kept. Where "lang" stands in it twice,
  // the first one counts. Where it is absent, get() gives null, and the empty text in its place
  // fails the test below, which needs two letters at least. An address that ends in "?lang=" goes
  // the same way, and both lead to the browser's language.
  const asked = new URLSearchParams(location.search).get('lang') ?? '';
  // Passes two or three letters, then parts of two to eight letters or digits, each behind a
  // hyphen: "ru", "RU-ru" and "zh-Hans-CN" fit, while "r", "russian" and "ru_RU" do not and give
  // way to the browser's language. Only the form is tested, not whether there is a table:
  // "?lang=de" in a Russian browser gives "de", and the page then speaks English. What fits comes
  // back with its capitals as they were typed.
  return /^[a-z]{2,3}(-[a-z\d]{2,8})*$/i.test(asked) ? asked : navigator.language;
}

/** The language in which the page speaks to somebody. */
export function spokenLanguage(language = ownLanguage()): string {
  // Region and script play no part: "ru-RU", "RU" and "rus" all become "ru". The small letters are
  // needed because the keys of the tables are written so, and the address may bring capitals. A
  // text shorter than two letters is no problem for slice(); it just finds no table.
  const short = language.slice(0, 2).toLowerCase();
  // The result is a key of the tables or "en", nothing else, so a caller can compare it without
  // minding regions. "de-AT" is cut to "de", has no table and ends as "en". hasOwn() asks for the
  // object's own keys and not for inherited ones. That "en" has no table itself is what
  // inOwnWords() relies on to leave English as it is.
  return Object.hasOwn(languages, short) ? short : 'en';
}

/** A text of the page as the person reads it. */
export function inOwnWords(text: string, language = ownLanguage()): string {
  // The language is a parameter so that the call for an inner part, further down, keeps to the one
  // of the whole text, and a test can name one. Left out, it is asked for anew at each call.
  // Translating has to be the last step before a text is shown: adviceOn() in notice.ts recognises
  // a failure by its English words, and would find no advice for a translated one.
  const words = languages[spokenLanguage(language)];
  // There is no table for "en", which also stands for the languages that the page does not speak.
  // Their texts come back at once, without a search. So "Cancel" stays "Cancel" for "de", and text
  // with a part filled in stays whole, too.
  if (!words) return text;
  // Whole texts come first, for two reasons. The loop below passes over keys without "{}", so they
  // would not be found there. And a whole text may have better words than a pattern that fits it
  // as well: "a picture is damaged" has its own entry, while "{} is damaged" would put it together
  // from two pieces. hasOwn() keeps inherited names out: for "constructor", a plain look into the
  // table would give a function in place of a text.
  if (Object.hasOwn(words, text)) return words[text]!;
  // The first pattern that fits wins, in the order in which the table is written, so moving
  // entries can change what people read. "3 slides are lost" has to meet "{} slides are lost"
  // before "{} are lost", which would leave "3 slides" in English. Likewise "{} is damaged" stands
  // before "the part {}": the other way round, "the part a.xml is damaged" would be taken for a
  // part with the name "a.xml is damaged".
  for (const [english, own] of Object.entries(words)) {
    // Cuts a pattern into what stands before and behind its gap. Either may be empty: "{} is lost"
    // begins with the gap, and "The file is damaged: {}" ends with it. A key without a gap gives
    // one piece, so "end" is undefined. Only two pieces are taken, so a key may hold a single
    // "{}"; what followed a second one would be ignored.
    const [start, end] = english.split('{}');
    // The comparison has to be with undefined, since an empty end is a good one: it marks a
    // pattern whose gap comes last, and each text ends with it. Testing for falsehood would pass
    // over all of these. Both sides must fit letter by letter, capitals and full stops included.
    if (end === undefined || !text.startsWith(start!) || !text.endsWith(end)) continue;
    // What is left between the two sides. For "a footer ends early" and "{} ends early", the start
    // has 0 letters and the end 11 of the 19, so letters 0 to 8 remain: "a footer". For 'the sheet
    // "Plan"', the start has 11 letters and the end 1 of the 16, which leaves "Plan". The length
    // is subtracted, as a negative index would fail for an empty end: slice(0, -0) gives nothing.
    const differing = text.slice(start!.length, text.length - end.length);
    // The part in the gap goes through the same search: "The file is damaged: a chart is lost"
    // leaves "a chart is lost", that leaves "a chart", and the translations are put together from
    // the inside out. This ends because a pattern has words besides its gap, so the rest gets
    // shorter each time; a key of "{}" alone would go on forever. The replacement is a function
    // because in a plain text "$&" or "$$" has a meaning of its own to replace(), and a file name
    // may hold such signs.
    return own.replace('{}', () => inOwnWords(differing, language));
  }
  // Whatever fits nothing stays as it is: names of files and people, numbers, messages from
  // elsewhere, and the empty text, which show() in notice.ts passes when there is nothing to say.
  // It also lets a text come here twice. show() puts the captions of its buttons through this
  // function each time, and from the second time on they are Russian already, fit no key and are
  // left alone.
  return text;
}
