import { options, type VNode } from 'preact';

const lengths =
  /^((min|max)?(width|height|inlineSize|blockSize)|top|right|bottom|left|inset\w*|margin\w*|padding\w*|\w*gap|fontSize|borderRadius|flexBasis|letterSpacing)$/i;

/** Lets a plain number in a style mean pixels, on every page: otherwise it does so only once `preact/compat` is loaded. */
export function readNumbersAsPixels(): void {
  const before = options.vnode;
  options.vnode = (vnode) => {
    const { style } = vnode.props as { style?: unknown };
    if (typeof vnode.type === 'string' && style && typeof style === 'object') {
      (vnode as VNode<{ style: unknown }>).props.style = Object.fromEntries(
        Object.entries(style).map(([name, value]) => [name, typeof value === 'number' && lengths.test(name) ? `${value}px` : value]),
      );
    }
    before?.(vnode);
  };
}
