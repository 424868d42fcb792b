import DOMPurify from 'dompurify'

/** Pictures never overflow the width. */
export const fitRichTextImages = (html: string): string =>
  html
    .replaceAll('<img', '<img style="max-width:100%;height:auto"')
    .replaceAll('<IMG', '<IMG style="max-width:100%;height:auto"')

/** Texts come from outside and share the page with the sign-in: no scripts, handlers, forms or frames. */
export const cleanHtml = (html: string): string =>
  DOMPurify.sanitize(html, {
    USE_PROFILES: { html: true },
    FORBID_TAGS: ['form', 'input', 'button', 'select', 'textarea', 'style', 'link'],
  })
