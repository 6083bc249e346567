/** One tab of the branch's settings: its heading, and its cards one below the other. */
import type { ReactNode } from 'react';

export const ConfigTab = ({ title, intro, children }: { title: string; intro: string; children: ReactNode }) => (
  <div className="flex flex-col gap-3">
    <div className="px-1">
      <h2 className="font-display text-lg font-semibold">{title}</h2>
      <p className="text-sm text-secondary">{intro}</p>
    </div>
    {children}
  </div>
);
