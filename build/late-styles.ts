import postcss, { type Rule } from 'postcss';
import type { Plugin, Rolldown } from 'vite';

/**
 * Splits the style sheet of a page, so that a window waits for the classes of its first scripts and no others. All of
 * them lie in a second sheet, which comes with the first script that is loaded later, before it draws anything.
 */
export function lateStyles(): Plugin {
  return {
    name: 'late-styles',
    apply: 'build',
    generateBundle: {
      // The page and the imports are given their style sheets after this.
      order: 'pre',
      handler(_options, bundle) {
        const chunks = Object.values(bundle).filter((file) => file.type === 'chunk');
        const first = listFirstChunks(chunks);
        const styles = first[0]?.viteMetadata?.importedCss;
        const [name = ''] = styles ?? [];
        const sheet = bundle[name];
        if (!styles || sheet?.type !== 'asset') return this.error('The page has no style sheet');

        const scripts = first.map(({ code }) => code).join('\n');
        const parts = splitStyles(String(sheet.source), scripts);
        // What the name says of the content holds for this part: it comes from nothing else.
        sheet.source = parts.late;
        for (const chunk of chunks) if (!first.includes(chunk)) chunk.viteMetadata?.importedCss.add(name);
        const reference = this.emitFile({ type: 'asset', name: 'first.css', source: parts.first });
        styles.delete(name);
        styles.add(this.getFileName(reference));
      },
    },
  };
}

/** Gives the scripts that a page loads before it draws anything, its own one first. */
function listFirstChunks(chunks: Rolldown.OutputChunk[]): Rolldown.OutputChunk[] {
  const first = chunks.filter(({ isEntry }) => isEntry);
  // The loop also reaches what it adds on the way.
  for (const { imports } of first) {
    first.push(...chunks.filter((chunk) => imports.includes(chunk.fileName) && !first.includes(chunk)));
  }
  return first;
}

/**
 * Takes out of a sheet's utility classes those that the scripts do not name. The late part has all of them, since their
 * order decides which one wins.
 */
function splitStyles(sheet: string, scripts: string): { first: string; late: string } {
  const first = postcss.parse(sheet);
  const late = postcss.root();
  // A class stands in a text, alone or between blanks.
  const words = new Set(
    scripts
      .replaceAll('\\n', ' ')
      .replaceAll('\\', '')
      .split(/[\s"'`]+/),
  );
  first.walkAtRules('layer', (layer) => {
    // For browsers that do not know `@property`, which none is that draws the page.
    if (layer.params === 'properties' && layer.nodes) layer.remove();
    if (layer.params !== 'utilities' || !layer.nodes) return;
    late.append(layer.clone());
    layer.walkRules((rule) => {
      if (!words.has(getClassName(rule))) rule.remove();
    });
    layer.walkAtRules((rule) => {
      if (rule.nodes?.length === 0) rule.remove();
    });
  });
  return { first: first.toString(), late: late.toString() };
}

function getClassName({ selector }: Rule): string {
  const [, name = ''] = /\.((?:\\.|[\w-])+)/.exec(selector) ?? [];
  return name.replaceAll('\\', '');
}
