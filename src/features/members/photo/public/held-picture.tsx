/** Shows a picture that is stored nowhere yet. */
import { useCallback } from 'react';

export function HeldPicture({ content, alt, className }: { content: Blob; alt: string; className?: string }) {
  // React runs the returned function when the image goes or `content` changes, which frees the old
  // URL. Without `useCallback` each render would make a new URL and load the picture again.
  const show = useCallback(
    (image: HTMLImageElement) => {
      const url = URL.createObjectURL(content);
      image.src = url;
      return () => URL.revokeObjectURL(url);
    },
    [content],
  );
  return <img ref={show} alt={alt} className={className} />;
}
