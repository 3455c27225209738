/*
 * Renders one fixed text into the element `app`, which must already be in the page.
 */
import { createRoot } from 'react-dom/client'

createRoot(document.getElementById('app')!).render(<main>塔沃米优</main>)
