/** The frame shared by everything that one types or chooses in: inputs, selects, pickers. */
export const CONTROL =
  'w-full min-w-0 rounded-control border border-line-strong bg-control text-base text-main outline-none ' +
  'focus-visible:border-accent-tone focus-visible:ring-1 focus-visible:ring-accent-tone ' +
  'aria-invalid:border-danger aria-invalid:focus-visible:border-danger aria-invalid:focus-visible:ring-danger ' +
  'disabled:pointer-events-none disabled:opacity-55 data-disabled:pointer-events-none data-disabled:opacity-55';

/** A trigger that opens a panel looks like an input; it also shows that its panel is open. */
export const TRIGGER =
  'flex items-center justify-between gap-2 px-3 text-left select-none data-placeholder:text-placeholder ' +
  'data-popup-open:border-accent-tone [&_svg]:size-4 [&_svg]:shrink-0 [&_svg]:text-secondary';
