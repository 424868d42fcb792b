console.log('The practice service is not built yet.')
