import type { Translator } from '../common/Translator';
import de from '../lang/de.json';
import es from '../lang/es.json';
import fr from '../lang/fr.json';
import nl from '../lang/nl.json';
import pl from '../lang/pl.json';
import pt from '../lang/pt.json';
import st from '../lang/st.json';
import tr from '../lang/tr.json';
import zhCN from '../lang/zh-CN.json';
import zhTW from '../lang/zh-TW.json';

const dictionaries = { es, nl, fr, 'zh-CN': zhCN, de, 'zh-TW': zhTW, tr, pl, pt, st };

/** Menus and notifications must change their language at once, so the host carries every table from the start. */
export function installHostDictionaries(translator: Translator): void {
  for (const [code, table] of Object.entries(dictionaries)) translator.addLanguage(code, table);
}
