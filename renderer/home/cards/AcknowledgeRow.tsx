import type { AcknowledgeItem } from '../homeSchemas';

interface AcknowledgeRowProps {
  row: AcknowledgeItem;
  zone: string | null;
  tabIndex: 0 | -1;
  onOpen: (address: string) => void;
}

export function AcknowledgeRow(_props: AcknowledgeRowProps) {
  return null;
}
