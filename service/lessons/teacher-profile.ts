/** Who teaches every lesson of the local service. */
export const teacher = { id: 301, name: '小鹿老师', mobile: '13800000301', avatar_url: '' }
