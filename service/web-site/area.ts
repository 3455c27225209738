import { readFileSync } from 'node:fs'
import { join } from 'node:path'
import files from '@fastify/static'
import { localDeployment } from '#common/deployment'
import type { Area } from '../core/service'
import { agreementPage } from './agreement-page'
import { frontPage } from './front-page'
import { surveyPage } from './survey-page'

/**
 * The school's web site: the class client at "/scratch" and its block IDE below "/ide/". "/scratch" has no slash at
 * its end, so the class client's relative addresses lead to the root, and its other files lie there.
 */
export const webSite: Area = {
  name: 'web-site',
  async register({ app, pages }) {
    if (!pages) return
    await app.register(files, { root: pages, serve: false })
    const web = join(pages, 'static/web')
    const ide = join(web, 'ide')

    /** Pages of the site talk to this very service, wherever it listens. */
    function page(file: string, host: string): string {
      const local = new URL(localDeployment.apiOrigin).origin
      const settings = JSON.stringify(localDeployment).replaceAll(local, `http://${host}`)
      return readFileSync(file, 'utf8').replace(
        '<head>',
        () => `<head><script>globalThis.tavomiDeployment=${settings.replaceAll('<', '\\u003c')}</script>`,
      )
    }

    app.get('/', (_request, reply) => reply.type('text/html; charset=utf-8').send(frontPage))

    app.get('/agreements/user_agreement.html', (_request, reply) =>
      reply.type('text/html; charset=utf-8').send(agreementPage()),
    )

    app.get('/survey/trial.html', (_request, reply) =>
      reply.type('text/html; charset=utf-8').send(surveyPage),
    )

    app.get('/scratch', (request, reply) =>
      reply.type('text/html; charset=utf-8').send(page(join(web, 'index.html'), request.headers.host!)),
    )
    // The class client's own links have the slash. What follows "#" stays with the browser.
    app.get('/scratch/', ({ url }, reply) => reply.redirect(url.replace('/scratch/', '/scratch')))
    for (const path of ['/ide/', '/ide/index.html', '/ide/work-player.html'])
      app.get(path, (request, reply) => {
        const file = join(ide, path.slice('/ide/'.length) || 'index.html')
        return reply.type('text/html; charset=utf-8').send(page(file, request.headers.host!))
      })
    app.get<{ Params: { '*': string } }>('/ide/*', (request, reply) =>
      reply.sendFile(request.params['*'], ide),
    )
    app.get<{ Params: { '*': string } }>('/*', (request, reply) => reply.sendFile(request.params['*'], web))
  },
}
