/** For a wait inside a control or a small place; a page that loads shows grey shapes instead. */
import { LoaderCircle } from 'lucide-react';
import type { ReactNode } from 'react';
import { mergeClassNames } from '../class-names';

const SIZES = { sm: 'size-4', md: 'size-6', lg: 'size-8' };

interface LoadingSpinnerProps {
  size?: keyof typeof SIZES;
  text?: ReactNode;
  className?: string;
}

export const LoadingSpinner = ({ size = 'md', text, className }: LoadingSpinnerProps) => (
  <div role="status" className={mergeClassNames('flex flex-col items-center justify-center gap-2', className)}>
    <LoaderCircle aria-hidden className={mergeClassNames('animate-spin text-accent-tone', SIZES[size])} />
    {text ? <p className="text-sm text-secondary">{text}</p> : <span className="sr-only">Cargando…</span>}
  </div>
);
