interface GifPickerProps {
  isOpen: boolean;
  onToggle: () => void;
  /** Shows the chosen picture, to be sent or put back. */
  showPreview: boolean;
  previewUrl: string;
  onSelect: (gif: { imageUrl?: string }) => void;
  onBack: () => void;
  onSend: () => void;
  /** The id of the element that it opens from. */
  target: string;
}

export function GifPicker(_props: GifPickerProps) {
  return null;
}
