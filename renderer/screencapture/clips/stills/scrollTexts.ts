/*
 * Collects the translated texts for a scrolling capture, looking them up anew at each call.
 */
import { appLanguageLocale } from '../../../foundation/dates/formatInZone';
import { translateFormat } from '../../../foundation/text/translateFormat';
import { translator } from '../../../foundation/text/translator';
import type { ScrollTexts } from '../../scroll/runPageScrollCapture';

export const scrollTexts = (): ScrollTexts => ({
  labels: {
    title: translator.__('clips_scroll_title'),
    start: translator.__('clips_scroll_start'),
    stop: translator.__('clips_scroll_stop'),
    cancel: translator.__('cancel_word'),
  },
  ready: translator.__('clips_scroll_ready'),
  scrolling: translator.__('clips_scroll_scrolling'),
  tooFast: translator.__('clips_scroll_too_fast'),
  full: translator.__('clips_scroll_full'),
  finishing: translator.__('clips_scroll_finishing'),
  // A function, because the number of rows is only known during the capture. In an English locale,
  // 12000 rows are inserted as `12,000`.
  height: (rows) => translateFormat('clips_scroll_height', { height: rows.toLocaleString(appLanguageLocale()) }),
});
