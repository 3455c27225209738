import DOMPurify from 'dompurify'

/** Markup that the school has written, without whatever could act in the page. */
export const cleanMarkup = (markup: string): string => DOMPurify.sanitize(markup)
