/*
 * Draws the card for a note's source: a heading that depends on the kind, the file name if it is
 * known, and the buttons. The parent supplies the data and carries out both actions. Downloading
 * is offered for every source, viewing only for a PDF.
 */
import { Button, Tooltip } from '@mantine/core';
import { Download, File, FileText } from 'lucide-react';
import { Icon } from '../../foundation/controls/Icon';
import { translator } from '../../foundation/text/translator';
import { useTextOverflow } from '../controls/useTextOverflow';
import styles from './media.module.css';

interface SourceDocumentCardProps {
  kind: 'document' | 'file';
  fileName: string | null;
  /**
   * Separate from `kind`, because `mediaKindOf` counts text files as documents too, and those get
   * no view button.
   */
  isPdf: boolean;
  onView: () => void;
  onDownload: () => void;
}

export function SourceDocumentCard({ kind, fileName, isPdf, onView, onDownload }: SourceDocumentCardProps) {
  // Hooks must run in every render, so this one gets an empty string when there is no name. The
  // tooltip with the full name is enabled only while `isCut` is true.
  const [name, isCut] = useTextOverflow<HTMLParagraphElement>(fileName ?? '');
  const label = translator.__(kind === 'document' ? 'ai_notepad_source_document' : 'ai_notepad_uploaded_file');
  return (
    <section className={styles.card} aria-label={label} data-testid="notepad-source">
      <h3 className={styles.head}>
        <Icon icon={kind === 'document' ? FileText : File} size={16} />
        {label}
      </h3>
      {fileName && (
        <Tooltip label={fileName} position="bottom-start" disabled={!isCut} multiline maw={360}>
          <p ref={name} className={styles.fileName} dir="auto">
            {fileName}
          </p>
        </Tooltip>
      )}
      <div className={styles.buttons}>
        {isPdf && (
          <Button size="xs" variant="default" leftSection={<Icon icon={FileText} size={14} />} onClick={onView}>
            {translator.__('ai_notepad_view_pdf')}
          </Button>
        )}
        <Button size="xs" variant="default" leftSection={<Icon icon={Download} size={14} />} onClick={onDownload}>
          {translator.__('ai_notepad_download')}
        </Button>
      </div>
    </section>
  );
}
