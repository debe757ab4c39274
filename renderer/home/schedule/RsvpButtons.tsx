interface RsvpButtonsProps {
  states: readonly string[];
  current: string | null | undefined;
  online: boolean;
  busy: boolean;
  onAnswer: (state: string) => void;
}

export function RsvpButtons(_props: RsvpButtonsProps) {
  return null;
}
