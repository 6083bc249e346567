/** Shown in place of content that the user may not see: a page, a section, or an inline value. */
import { ArrowLeft, Lock } from 'lucide-react';
import type { ReactNode } from 'react';
import { mergeClassNames } from '../ui/class-names';
import { Button } from '../ui/controls/button';
import { Page } from './page';
import { PageHeader } from './page-header';

export interface PermissionDeniedProps {
  /**
   * `page` brings its own Page and header, `section` is the centred explanation alone, and
   * `inline` is a small span with the icon and a fixed text, which ignores title, description and
   * way back.
   */
  variant?: 'page' | 'section' | 'inline';
  /**
   * The header's title in a `page`, where the explanation has a fixed heading; in a `section` it
   * is that heading.
   */
  title?: string;
  subtitle?: string;
  description?: string;
  /**
   * Its svg is sized by the span around it, so one icon fits both the inline text and the round
   * badge.
   */
  icon?: ReactNode;
  /** A route that the user may open. */
  backTo?: string;
  backLabel?: string;
  /**
   * Goes to the explanation or the inline span, never to the surrounding Page.
   */
  className?: string;
}

export function PermissionDenied({
  variant = 'page',
  title = 'Acceso Denegado',
  subtitle = 'No tienes permisos para acceder a esta página',
  description = 'No tienes permisos para acceder a este recurso.',
  icon = <Lock aria-hidden />,
  backTo,
  backLabel = 'Volver',
  className,
}: PermissionDeniedProps) {
  if (variant === 'inline')
    return (
      <span
        className={mergeClassNames(
          'inline-flex items-center gap-1.5 text-sm text-secondary [&_svg]:size-3.5',
          className,
        )}
      >
        {icon}
        Sin permisos
      </span>
    );

  const isPage = variant === 'page';
  // Shared by `page` and `section`. The button back appears only with `backTo`: with an arrow in a
  // page, neutral and outlined in a section.
  const explanation = (
    <div className={mergeClassNames('m-auto flex max-w-sm flex-col items-center p-6 text-center', className)}>
      <span className="mb-3 flex size-11 items-center justify-center rounded-full bg-danger-soft text-danger [&_svg]:size-5">
        {icon}
      </span>
      <h2 className="text-xl font-semibold">{isPage ? 'Permiso Requerido' : title}</h2>
      <p className="mt-1 text-secondary">{description}</p>
      {backTo && (
        <Button
          linkTo={backTo}
          className="mt-4"
          {...(isPage ? { icon: <ArrowLeft aria-hidden /> } : { variant: 'neutral', outline: true })}
        >
          {backLabel}
        </Button>
      )}
    </div>
  );
  if (!isPage) return explanation;
  return (
    <Page>
      <PageHeader title={title} subtitle={subtitle} backTo={backTo} backLabel={backLabel} />
      {explanation}
    </Page>
  );
}
