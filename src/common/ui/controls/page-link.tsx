/** A link to another page of the program. For whoever may not open that page it is plain text. */
import type { ComponentProps } from 'react';
import { Link } from 'wouter';
import { useOpensPage } from '../../routing/page-access';
import { mergeClassNames } from '../class-names';

interface PageLinkProps extends ComponentProps<'a'> {
  href: string;
  /** Its text says what it does ("Ver ficha completa"), so that it disappears instead of becoming plain text. */
  isAction?: boolean;
}

/** Takes back what only a link looks like: colour, underline, and the area that makes a whole row react. */
const AS_TEXT = 'text-inherit hover:bg-transparent hover:no-underline after:hidden';

export function PageLink({ isAction = false, ...link }: PageLinkProps) {
  if (useOpensPage()(link.href)) return <Link {...link} />;
  if (isAction) return null;
  return (
    <span title={link.title} className={mergeClassNames(link.className, AS_TEXT)}>
      {link.children}
    </span>
  );
}
