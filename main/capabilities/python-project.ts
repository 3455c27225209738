import { join } from 'node:path'
import { projectFolder } from '../python/project-folder'
import { endPrograms } from '../python/running-programs'
import { userDataFolder } from '../user-data'

export const pythonProjectFolder = join(userDataFolder, 'pyMaterial/Project')

const project = projectFolder(pythonProjectFolder, endPrograms)

/** The student's one Python project. Pages name its files by their routes inside it. */
export const pythonProject = () => project
