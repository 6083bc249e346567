// Lint rule: one form for each thing, where the code alone shows another.

/** @typedef {any} SyntaxNode The linter exports no types for its syntax tree. */

/** @type {Record<string, string>} */
const INSTEAD_OF_TYPE = {
  time: "The browser's time field follows the computer's language, not the gym's clock: use TimePicker.",
  color: 'Use ColorInput.',
  'datetime-local': 'Use a date field and a TimePicker.',
};

const WIDTH = 'A dialog has one of four widths: use `size`.';

export const kitForms = {
  meta: { type: 'problem', schema: [] },
  /**
   * @param {{ report(problem: object): void, sourceCode: { getText(node: SyntaxNode): string } }} context
   * @returns {Record<string, (node: SyntaxNode) => void>}
   */
  create(context) {
    return {
      JSXAttribute(node) {
        const name = node.name.name;
        const message = name === 'type' && INSTEAD_OF_TYPE[node.value?.value];
        if (message) context.report({ node, message });
        if (name !== 'className' || node.parent.name.name !== 'DialogContent') return;
        if (/[\s'"`](?:max-|min-)?w-/.test(context.sourceCode.getText(node.value)))
          context.report({ node, message: WIDTH });
      },
    };
  },
};
