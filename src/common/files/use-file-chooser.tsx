/** The system's file chooser for a button of any look. Render `input` beside the button. */
import { useRef } from 'react';

interface FileChooserOptions {
  /** As the attribute: "image/png,.xlsx". */
  accept: string;
  multiple?: boolean | undefined;
  onFiles: (files: File[]) => void;
}

export function useFileChooser({ accept, multiple, onFiles }: FileChooserOptions) {
  const element = useRef<HTMLInputElement>(null);
  const input = (
    <input
      ref={element}
      hidden
      type="file"
      accept={accept}
      multiple={multiple}
      onChange={({ currentTarget }) => {
        onFiles([...(currentTarget.files ?? [])]);
        // So that choosing the same file again counts as a change.
        currentTarget.value = '';
      }}
    />
  );
  return { input, open: () => element.current!.click() };
}
