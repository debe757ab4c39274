/**
 * The translated texts of the file dialog, keyed by the English text. `{name}` is a placeholder for a name or number.
 */
export type DialogTexts = Readonly<Record<string, string>>;

/**
 * The position of a text is its link to the translations, so the order matters and nothing checks
 * it. Each group here matches one line of a translation: the first has nine texts, the second
 * seven, and so on, 39 in total. Add a new text at the same place in every language, because one
 * that is left out shifts all later texts to the wrong key. A text can't contain "|" or a line
 * break. The wording must also equal the English used elsewhere, such as the labels in
 * `fileDialogBody`, or the lookup fails and English stays on screen.
 */
const english = [
  ...['Open', 'Save', 'Cancel', 'Create', 'Replace', 'New Folder', 'New folder', 'Name', 'Show hidden files'],
  ...['Parent folder', 'Places', 'Files', 'Folder', 'File type', 'Home', 'Computer'],
  ...['Open File', 'Open Folder', 'Save File', 'In {name}', '{name} selected'],
  ...['No folders here', 'No matching files', 'Enter a name.', 'Choose a file.', 'Choose a folder.'],
  ...['“{name}” already exists.', '“{name}” already exists. Do you want to replace it?'],
  ...['Its current contents will be lost.', '“{name}” does not exist.', 'This folder does not exist.'],
  ...[
    'You do not have permission to open this folder.',
    'You do not have permission to save in this folder.',
    'This folder cannot be read.',
  ],
  ...['Supported files', 'All files'],
  ...['This is not a valid folder name.', 'The folder could not be created here.', 'This file cannot be replaced.'],
];

/** Keyed by language. The texts are separated by "|" or a line break, and in the same order as the English ones. */
const translations: Record<string, string> = {
  de: `Öffnen|Speichern|Abbrechen|Erstellen|Ersetzen|Neuer Ordner|Neuer Ordner|Name|Versteckte Dateien
Übergeordneter Ordner|Orte|Dateien|Ordner|Dateityp|Persönlicher Ordner|Computer
Datei öffnen|Ordner öffnen|Datei speichern|In {name}|{name} ausgewählt
Keine Ordner|Keine passenden Dateien|Geben Sie einen Namen ein.|Wählen Sie eine Datei.|Wählen Sie einen Ordner.
„{name}“ gibt es bereits.|„{name}“ gibt es bereits. Ersetzen?
Der jetzige Inhalt geht verloren.|„{name}“ gibt es nicht.|Diesen Ordner gibt es nicht.
Sie dürfen diesen Ordner nicht öffnen.|Sie dürfen in diesem Ordner nicht speichern.|Das lässt sich nicht lesen.
Passende Dateien|Alle Dateien
Das ist kein Ordnername.|Der Ordner konnte hier nicht erstellt werden.|Diese Datei lässt sich nicht ersetzen.`,
  es: `Abrir|Guardar|Cancelar|Crear|Reemplazar|Nueva carpeta|Nueva carpeta|Nombre|Archivos ocultos
Carpeta superior|Lugares|Archivos|Carpeta|Tipo de archivo|Carpeta personal|Equipo
Abrir archivo|Abrir carpeta|Guardar archivo|En {name}|{name} seleccionados
No hay carpetas|No hay nada que mostrar|Escribe un nombre.|Elige un archivo.|Elige una carpeta.
“{name}” ya existe.|“{name}” ya existe. ¿Quieres reemplazarlo?
Se perderá su contenido actual.|“{name}” no existe.|Esta carpeta no existe.
No tienes permiso para abrir esta carpeta.|No tienes permiso para guardar en esta carpeta.|No se puede leer.
Archivos adecuados|Todos los archivos
No es un nombre de carpeta válido.|No se pudo crear la carpeta aquí.|No se puede reemplazar este archivo.`,
  fr: `Ouvrir|Enregistrer|Annuler|Créer|Remplacer|Nouveau dossier|Nouveau dossier|Nom|Fichiers cachés
Dossier parent|Emplacements|Fichiers|Dossier|Type de fichier|Dossier personnel|Ordinateur
Ouvrir un fichier|Ouvrir un dossier|Enregistrer le fichier|Dans {name}|{name} sélectionnés
Aucun dossier|Rien à afficher|Saisissez un nom.|Choisissez un fichier.|Choisissez un dossier.
« {name} » existe déjà.|« {name} » existe déjà. Voulez-vous le remplacer ?
Son contenu actuel sera perdu.|« {name} » n’existe pas.|Ce dossier n’existe pas.
Vous ne pouvez pas ouvrir ce dossier.|Vous ne pouvez pas enregistrer dans ce dossier.|Lecture impossible.
Fichiers adaptés|Tous les fichiers
Ce n’est pas un nom de dossier.|Le dossier n’a pas pu être créé ici.|Ce fichier ne peut pas être remplacé.`,
  nl: `Openen|Opslaan|Annuleren|Maken|Vervangen|Nieuwe map|Nieuwe map|Naam|Verborgen bestanden
Bovenliggende map|Locaties|Bestanden|Map|Bestandstype|Persoonlijke map|Computer
Bestand openen|Map openen|Bestand opslaan|In {name}|{name} geselecteerd
Geen mappen|Niets om te tonen|Voer een naam in.|Kies een bestand.|Kies een map.
‘{name}’ bestaat al.|‘{name}’ bestaat al. Wil je het vervangen?
De huidige inhoud gaat verloren.|‘{name}’ bestaat niet.|Deze map bestaat niet.
Je mag deze map niet openen.|Je mag niet in deze map opslaan.|Dit kan niet worden gelezen.
Geschikte bestanden|Alle bestanden
Dit is geen mapnaam.|De map kon hier niet worden gemaakt.|Dit bestand kan niet worden vervangen.`,
  pl: `Otwórz|Zapisz|Anuluj|Utwórz|Zastąp|Nowy folder|Nowy folder|Nazwa|Ukryte pliki
Folder nadrzędny|Miejsca|Pliki|Folder|Typ pliku|Katalog domowy|Komputer
Otwórz plik|Otwórz folder|Zapisz plik|W {name}|Wybrano: {name}
Brak folderów|Brak plików do pokazania|Wpisz nazwę.|Wybierz plik.|Wybierz folder.
„{name}” już istnieje.|„{name}” już istnieje. Zastąpić?
Obecna zawartość zostanie utracona.|„{name}” nie istnieje.|Ten folder nie istnieje.
Nie masz prawa otworzyć tego folderu.|Nie masz prawa zapisywać w tym folderze.|Nie można tego odczytać.
Odpowiednie pliki|Wszystkie pliki
To nie jest nazwa folderu.|Nie udało się tu utworzyć folderu.|Tego pliku nie można zastąpić.`,
  pt: `Abrir|Salvar|Cancelar|Criar|Substituir|Nova pasta|Nova pasta|Nome|Arquivos ocultos
Pasta acima|Locais|Arquivos|Pasta|Tipo de arquivo|Pasta pessoal|Computador
Abrir arquivo|Abrir pasta|Salvar arquivo|Em {name}|{name} selecionados
Nenhuma pasta|Nada para mostrar|Digite um nome.|Escolha um arquivo.|Escolha uma pasta.
“{name}” já existe.|“{name}” já existe. Deseja substituir?
O conteúdo atual será perdido.|“{name}” não existe.|Esta pasta não existe.
Você não pode abrir esta pasta.|Você não pode salvar nesta pasta.|Não é possível ler.
Arquivos adequados|Todos os arquivos
Este não é um nome de pasta.|Não foi possível criar a pasta aqui.|Este arquivo não pode ser substituído.`,
  st: `Bula|Boloka|Hlakola|Theha|Nkela sebaka|Foldara e ntjha|Foldara e ntjha|Lebitso|Difaele tse patilweng
Foldara e ka hodimo|Dibaka|Difaele|Foldara|Mofuta wa faele|Foldara ya hao|Khomphuta
Bula faele|Bula foldara|Boloka faele|Ho {name}|Tse kgethilweng: {name}
Ha ho difoldara|Ha ho letho le ka bontshwang|Kenya lebitso.|Kgetha faele.|Kgetha foldara.
“{name}” e se e le teng.|“{name}” e se e le teng. Na o batla ho e nkela sebaka?
Dikahare tsa yona tsa jwale di tla lahleha.|“{name}” ha e yo.|Foldara ena ha e yo.
Ha o a dumellwa ho bula foldara ena.|Ha o a dumellwa ho boloka foldareng ena.|Sena se ke ke sa balwa.
Difaele tse loketseng|Difaele tsohle
Lena ha se lebitso la foldara.|Foldara ha e a kgona ho thehwa mona.|Faele ena e ke ke ya nkelwa sebaka.`,
  tr: `Aç|Kaydet|İptal|Oluştur|Değiştir|Yeni klasör|Yeni klasör|Ad|Gizli dosyalar
Üst klasör|Konumlar|Dosyalar|Klasör|Dosya türü|Ana klasör|Bilgisayar
Dosya aç|Klasör aç|Dosyayı kaydet|Konum: {name}|{name} öğe seçildi
Klasör yok|Gösterilecek bir şey yok|Bir ad girin.|Bir dosya seçin.|Bir klasör seçin.
“{name}” zaten var.|“{name}” zaten var. Değiştirmek istiyor musunuz?
Şu anki içeriği kaybolacak.|“{name}” yok.|Bu klasör yok.
Bu klasörü açma izniniz yok.|Bu klasöre kaydetme izniniz yok.|Bu okunamıyor.
Uygun dosyalar|Tüm dosyalar
Bu bir klasör adı değil.|Klasör burada oluşturulamadı.|Bu dosya değiştirilemiyor.`,
  'zh-CN': `打开|保存|取消|创建|替换|新建文件夹|新建文件夹|名称|隐藏文件
上级文件夹|位置|文件|文件夹|文件类型|主文件夹|计算机
打开文件|打开文件夹|保存文件|位于 {name}|已选择 {name} 项
没有文件夹|没有可显示的内容|请输入名称。|请选择文件。|请选择文件夹。
“{name}”已存在。|“{name}”已存在。要替换吗？
当前内容将会丢失。|“{name}”不存在。|此文件夹不存在。
你无权打开此文件夹。|你无权保存到此文件夹。|无法读取。
合适的文件|所有文件
这不是文件夹名称。|无法在此处创建文件夹。|无法替换此文件。`,
  'zh-TW': `開啟|儲存|取消|建立|取代|新增資料夾|新增資料夾|名稱|隱藏檔案
上層資料夾|位置|檔案|資料夾|檔案類型|個人資料夾|電腦
開啟檔案|開啟資料夾|儲存檔案|位於 {name}|已選取 {name} 個
沒有資料夾|沒有可顯示的內容|請輸入名稱。|請選擇檔案。|請選擇資料夾。
「{name}」已存在。|「{name}」已存在。要取代嗎？
目前的內容將會遺失。|「{name}」不存在。|此資料夾不存在。
你沒有權限開啟此資料夾。|你沒有權限儲存到此資料夾。|無法讀取。
合適的檔案|所有檔案
這不是資料夾名稱。|無法在此建立資料夾。|無法取代此檔案。`,
};

/**
 * Finds the raw, still unsplit table for a locale. The result is undefined for a language without
 * a table, and English is one of those, because its texts are the keys themselves. `locale` must
 * be a well-formed language tag such as "de-AT": `Intl.Locale` throws a RangeError for forms such
 * as "de_AT", and neither this function nor `fileDialogTexts` catches it.
 */
function tableOf(locale: string): string | undefined {
  // `maximize` adds the likely script to a tag that doesn't name one, which is what separates the
  // two Chinese tables. "zh-HK" becomes "zh-Hant-HK" and "zh" becomes "zh-Hans-CN", so Hong Kong
  // gets the traditional texts although its region isn't Taiwan. A script given in the tag is
  // kept: "zh-Hans-HK" stays simplified.
  const { language, script } = new Intl.Locale(locale).maximize();
  // Chinese is the one language with two tables, so it is chosen by script. For the others the
  // region is dropped: "de-AT" uses `de`, and both "pt-BR" and "pt-PT" use `pt`. A second table
  // for another language would need its own case here, since a key such as "pt-PT" would never be
  // looked up.
  return translations[language === 'zh' ? (script === 'Hant' ? 'zh-TW' : 'zh-CN') : language];
}

/**
 * Returns the translated texts of the file dialog, or none for English and unknown languages. `locale` is the system's
 * language, as in other programs' dialogs.
 */
export function fileDialogTexts(locale: string): DialogTexts {
  // Line breaks separate texts just as "|" does, so the tables can be wrapped, but a wrap always
  // ends a text. In German, index 8 is "Versteckte Dateien" at the end of the first line, and
  // index 9 is "Übergeordneter Ordner" at the start of the second. An indented line or a line
  // break at the end of a table would therefore change the texts or add one. Without a table the
  // list is empty.
  const texts = tableOf(locale)?.split(/[|\n]/) ?? [];
  // Pairs texts by index, so "Öffnen" at 0 gets the key "Open", and "Übergeordneter Ordner" at 9
  // gets "Parent folder". The fallback after `??` applies when a table has more texts than the
  // English list. A key without a translation is absent, and `translateMarkup` then keeps the
  // English. The result is an ordinary object with inherited members, so look texts up with
  // `Object.hasOwn`, as is done there.
  return Object.fromEntries(texts.map((text, at) => [english[at] ?? '', text]));
}

/** Replaces the English texts and labels in an HTML string by their translations. */
export const translateMarkup = (markup: string, words: DialogTexts): string =>
  markup
    .replace(/>([^<>]+)</g, (whole, text: string) => (Object.hasOwn(words, text) ? `>${words[text]}<` : whole))
    .replace(/(aria-label|title)="([^"]+)"/g, (whole, name: string, text: string) =>
      Object.hasOwn(words, text) ? `${name}="${words[text]}"` : whole,
    );
