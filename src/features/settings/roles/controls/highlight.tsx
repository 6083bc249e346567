/** Marks a label that the search found. */
export const Highlight = ({ when, children }: { when: boolean | undefined; children: string }) =>
  when ? <mark className="rounded-sm bg-warning-soft px-0.5 text-main">{children}</mark> : children;
