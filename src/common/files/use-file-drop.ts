/** Makes an element take dropped files. Spread `dropProps` on it. */
import { type DragEvent, useState } from 'react';

/** React also bubbles the events of a dialog that the element renders elsewhere in the page. */
const isInside = ({ currentTarget }: DragEvent, node: EventTarget | null) =>
  currentTarget.contains(node as Node | null);

const carriesFiles = (event: DragEvent) => event.dataTransfer.types.includes('Files') && isInside(event, event.target);

export function useFileDrop({ isClosed, onFiles }: { isClosed: boolean; onFiles: (files: File[]) => void }) {
  const [isDragging, setDragging] = useState(false);

  function dragOver(event: DragEvent) {
    if (!carriesFiles(event)) return;
    event.preventDefault();
    event.dataTransfer.dropEffect = isClosed ? 'none' : 'copy';
    setDragging(!isClosed);
  }

  const dropProps = {
    onDragEnter: dragOver,
    onDragOver: dragOver,
    // Also fired on the way from one of its children to another.
    onDragLeave: (event: DragEvent) => {
      if (!isInside(event, event.relatedTarget)) setDragging(false);
    },
    onDrop: (event: DragEvent) => {
      if (!carriesFiles(event)) return;
      event.preventDefault();
      setDragging(false);
      if (!isClosed) onFiles([...event.dataTransfer.files]);
    },
  };
  return { isDragging, dropProps };
}
