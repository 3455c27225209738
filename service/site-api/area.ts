import type { Area } from '../core/service'

/** The school's web site answers a part of the student API too, without the name of the service behind it. */
const paths = ['/student/users::profile']

export const siteApi: Area = {
  name: 'site-api',
  register({ app }) {
    for (const path of paths)
      app.get(path, async ({ url, headers }, reply) => {
        const answer = await app.inject({ url: `/scratch-server${url}`, headers })
        return reply.code(answer.statusCode).type('application/json').send(answer.body)
      })
  },
}
